#pragma once
#include "app/domain/game/recent_pictures.h"
#include "app/domain/game/recent_texts.h"
#include "platform/async/cancel_token.h"
#include "platform/async/task.h"

#include <QTimer>

#include <chrono>

// Looks at the game again and again, and has a model read each picture that stands still and is new: the user pays for
// every reading. A mark that blinks beside a text makes no new picture of it.
class LiveAiReading : public KeptAlive
{
public:
    struct Game
    {
        std::function<bool()> isHeld; // nothing new is wanted for now
        std::function<Task<QByteArray>()> capture;
        // Nothing when it was called off; an empty text when this picture had better not be tried again.
        std::function<Task<std::optional<QString>>(QByteArray picture)> read;
        std::function<void(const QString &text, const QByteArray &picture)> found; // another one than before
        std::function<void(const std::exception_ptr &failure)> failed;             // which has ended the reading
    };
    explicit LiveAiReading(Game game, std::chrono::milliseconds pause = std::chrono::milliseconds(500));

    bool isRunning() const { return m_run.has_value(); }
    void start();
    Task<> stop();                        // ends when no capture is under way any more
    void readNow();                       // whatever the next picture is
    void takeAsRead(const QString &text); // what is on the screen says this

private:
    Task<> run(CancelToken run);
    Task<> look(CancelToken run);
    Task<> rest();
    void show(const QString &text, const QByteArray &picture, bool isWished);

    const Game m_game;
    QTimer m_pause;
    Completer<> m_rest;
    std::optional<CancelToken> m_run;
    Task<QByteArray> m_capture = Task<QByteArray>::ready();
    RecentPictures<size_t> m_recent;     // by hash
    RecentTexts<size_t> m_answers{32};   // of the pictures that were read
    QStringList m_shown;                 // identities of the present text: as it was read, and as it was corrected
    bool m_isBehind = false;             // the game may have gone on since the last capture
    std::optional<QString> m_correction; // of what the next picture shows
    bool m_isForced = false;
};
