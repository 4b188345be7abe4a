#pragma once
#include "app/domain/game/vocabulary.h"

#include <variant>

// What the program around us tells about reading a game.

// Where the screen is read, in its own coordinates.
struct GameOcrRegion
{
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;
    bool operator==(const GameOcrRegion &) const = default;
};

enum class GameOcrSource { screen, image };
template <>
inline constexpr std::array storedNames<GameOcrSource>{"screen", "image"};

struct GameOcrStateEvent
{
    bool running = false;
    qint64 generation = 0; // grows with each run; what tells of an older one comes too late
    std::optional<GameOcrRegion> region = {};
    bool shortcutsEnabled = false;
    bool overlayVisible = false;
    std::optional<GameOcrSource> source = {};
    QString obstacle = {}; // code of what keeps the screen from being read for now
    bool operator==(const GameOcrStateEvent &) const = default;
};

// Tells which states come too late: an older run counts no more, and one that has ended doesn't go on.
class GameOcrStateOrder
{
public:
    bool accept(const GameOcrStateEvent &event)
    {
        if (event.generation < m_last || (event.running && event.generation == m_stopped))
            return false;
        m_last = event.generation;
        if (!event.running)
            m_stopped = event.generation;
        return true;
    }

private:
    qint64 m_last = -1;
    qint64 m_stopped = -1;
};

struct GameOcrResultEvent
{
    QString status; // "ok", "empty", "cancelled", "permission_required" or "error"
    QString text;
    QString code;
    qint64 sequence = 0;
    GameOcrSource source = GameOcrSource::screen;
    bool operator==(const GameOcrResultEvent &) const = default;
};

// A word picked elsewhere.
struct GameOcrTermEvent
{
    QString term;
    bool operator==(const GameOcrTermEvent &) const = default;
};

struct GameOcrConfigEvent
{
    QString locale; // "ko" or "en"
    QString theme;  // "system", "light" or "dark"
    bool operator==(const GameOcrConfigEvent &) const = default;
};

struct GameVocabularyEvent
{
    GameVocabularySnapshot snapshot;
    bool operator==(const GameVocabularyEvent &) const = default;
};

struct GameWordActionEvent
{
    GameWordAction action;
    bool operator==(const GameWordActionEvent &) const = default;
};

enum class GameProfileAction { start, once, stop };
template <>
inline constexpr std::array storedNames<GameProfileAction>{"start", "once", "stop"};

struct GameOcrProfileCommandEvent
{
    GameProfileAction action = GameProfileAction::start;
    bool operator==(const GameOcrProfileCommandEvent &) const = default;
};

using GameOcrEvent = std::variant<GameOcrStateEvent, GameOcrResultEvent, GameOcrTermEvent, GameOcrConfigEvent,
                                  GameVocabularyEvent, GameWordActionEvent, GameOcrProfileCommandEvent>;
// None when anything in it breaks a rule.
std::optional<GameOcrEvent> parseGameOcrEvent(const QVariantMap &message);
