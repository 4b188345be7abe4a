#include "app/ui/game_ocr/vocabulary/live_ai_reading.h"

#include "platform/async/ended.h"
#include "platform/channels/channels.h"

LiveAiReading::LiveAiReading(Game game, std::chrono::milliseconds pause) : m_game(std::move(game))
{
    m_pause.setSingleShot(true);
    m_pause.setInterval(pause);
    QObject::connect(&m_pause, &QTimer::timeout, &m_pause, [this] { m_rest.complete(); });
}

void LiveAiReading::start()
{
    if (isRunning())
        return;
    m_run = CancelToken();
    run(*m_run).detach();
}

Task<> LiveAiReading::stop()
{
    if (const auto run = std::exchange(m_run, std::nullopt)) {
        run->cancel();
        m_isForced = false;
        m_lastPicture.clear();
        m_readPicture.clear();
        m_rest.complete();
    }
    return ended(m_capture);
}

void LiveAiReading::readNow()
{
    m_isForced = true;
    m_rest.complete();
}

// Other readings of the screen have their turn first.
static bool isBusy(const std::exception_ptr &failure)
{
    try {
        std::rethrow_exception(failure);
    } catch (const ChannelFailure &error) {
        return error.code == QStringLiteral("ocr_busy");
    } catch (...) {
        return false;
    }
}

Task<> LiveAiReading::run(CancelToken run)
{
    while (!run.isCancelled()) {
        const Task<> looked = look(run);
        co_await ended(looked);
        const auto failure = looked.failure();
        if (run.isCancelled())
            co_return;
        if (failure && !isBusy(failure)) {
            stop().detach();
            m_game.failed(failure);
            co_return;
        }
        co_await rest();
    }
}

Task<> LiveAiReading::rest()
{
    m_rest = Completer<>();
    m_pause.start();
    return m_rest.task();
}

Task<> LiveAiReading::look(CancelToken run)
{
    if (m_game.isHeld())
        co_return;
    m_capture = m_game.capture();
    const QByteArray picture = co_await m_capture;
    if (run.isCancelled() || m_game.isHeld())
        co_return;
    const bool isStill = picture == std::exchange(m_lastPicture, picture);
    if (!std::exchange(m_isForced, false) && (!isStill || picture == m_readPicture))
        co_return;
    const auto text = co_await m_game.read(picture);
    if (!text || run.isCancelled())
        co_return;
    m_readPicture = picture;
    m_game.found(*text);
}
