#pragma once
#include "platform/state/stored_name.h"

#include <QVariantMap>

// What the main window tells the window above a game, and what the learner has done there. This alone says what such a
// message is made of: the bridge between the two and whoever receives one ask here. Lengths count UTF-16 units.

// Whether this code of a failed look at the game tells of what passes: a window of ours in front of it, a monitor that
// is away, a locked screen. Reading that goes on by itself waits then.
bool keepsFromSeeing(const QString &code);

// Longer texts are neither looked up, translated nor sent.
inline constexpr qsizetype longestGameText = 5000;

enum class GameVocabularyPhase { idle, loading, ready, error };
template <>
inline constexpr std::array storedNames<GameVocabularyPhase>{"idle", "loading", "ready", "error"};

enum class GameTranslationStatus { idle, loading, ready, error };
template <>
inline constexpr std::array storedNames<GameTranslationStatus>{"idle", "loading", "ready", "error"};

enum class GameBookStatus { loading, ready, empty, error, signedOut };
template <>
inline constexpr std::array storedNames<GameBookStatus>{"loading", "ready", "empty", "error", "signedOut"};

enum class GameWordState { ready, missing, failed, saving, saved };
template <>
inline constexpr std::array storedNames<GameWordState>{"ready", "missing", "failed", "saving", "saved"};

enum class GameWordActionKind { book, add, retry, retryTranslation, page, reloadBooks };
template <>
inline constexpr std::array storedNames<GameWordActionKind>{"book", "add",        "retry", "retryTranslation",
                                                            "page", "reloadBooks"};

bool isGameVocabulary(const QVariantMap &message);
bool isGameWordAction(const QVariantMap &message);

// A vocabulary takes at most 512 KiB.
bool isSmallEnough(const QVariantMap &message);
