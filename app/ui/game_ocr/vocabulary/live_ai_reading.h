#pragma once
#include "platform/async/cancel_token.h"
#include "platform/async/task.h"

#include <QByteArray>
#include <QTimer>

#include <chrono>

// Looks at the game again and again, and has a model read each picture that stands still and is new: the user pays for
// every reading.
class LiveAiReading : public KeptAlive
{
public:
    struct Game
    {
        std::function<bool()> isHeld; // nothing new is wanted for now
        std::function<Task<QByteArray>()> capture;
        std::function<Task<std::optional<QString>>(QByteArray picture)> read; // nothing when it was called off
        std::function<void(const QString &text)> found;
        std::function<void(const std::exception_ptr &failure)> failed; // which has ended the reading
    };
    explicit LiveAiReading(Game game, std::chrono::milliseconds pause = std::chrono::milliseconds(500));

    bool isRunning() const { return m_run.has_value(); }
    void start();
    Task<> stop();                                       // ends when no capture is under way any more
    void readNow();                                      // whatever the next picture is
    void takeAsRead() { m_readPicture = m_lastPicture; } // what is on the screen

private:
    Task<> run(CancelToken run);
    Task<> look(CancelToken run);
    Task<> rest();

    const Game m_game;
    QTimer m_pause;
    Completer<> m_rest;
    std::optional<CancelToken> m_run;
    Task<QByteArray> m_capture = Task<QByteArray>::ready();
    QByteArray m_lastPicture;
    QByteArray m_readPicture;
    bool m_isForced = false;
};
