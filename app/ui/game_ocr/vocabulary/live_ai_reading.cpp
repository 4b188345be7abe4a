#include "app/ui/game_ocr/vocabulary/live_ai_reading.h"

#include "app/domain/game/game_text.h"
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
    m_isForced = false;
    m_recent.clear();
    m_answers.clear();
    m_shown.clear();
    m_run = CancelToken();
    run(*m_run).detach();
}

Task<> LiveAiReading::stop()
{
    if (const auto run = std::exchange(m_run, std::nullopt)) {
        run->cancel();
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
    const size_t shown = qHash(picture);
    const bool isStill = standsStill(shown);
    const bool isForced = std::exchange(m_isForced, false);
    if (!isStill && !isForced)
        co_return;
    const auto known = std::ranges::find(m_answers, shown, &std::pair<size_t, QString>::first);
    if (known != m_answers.end() && !isForced) {
        show(known->second, false);
        co_return;
    }
    const auto text = co_await m_game.read(picture);
    if (!text || run.isCancelled())
        co_return;
    remember(shown, *text);
    show(*text, isForced);
}

// A picture does when it comes back within a few captures. One that takes turns with what was read already differs from
// it by a mark, most likely, and has to stand a little longer.
bool LiveAiReading::standsStill(size_t picture)
{
    static constexpr qsizetype mostRecent = 3;
    const auto isRead = [this](size_t other) {
        return std::ranges::any_of(m_answers, [other](const auto &answer) { return answer.first == other; });
    };
    const bool hasReturned = m_recent.contains(picture);
    const auto before = m_recent.last(std::min<qsizetype>(2, m_recent.size()));
    const bool takesTurns = !isRead(picture) && std::ranges::any_of(before, isRead);
    m_recent.append(picture);
    if (m_recent.size() > mostRecent)
        m_recent.removeFirst();
    return hasReturned && !takesTurns;
}

void LiveAiReading::remember(size_t picture, const QString &text)
{
    static constexpr qsizetype mostAnswers = 32;
    erase_if(m_answers, [picture](const auto &answer) { return answer.first == picture; });
    m_answers.append({picture, text});
    if (m_answers.size() > mostAnswers)
        m_answers.removeFirst();
}

void LiveAiReading::show(const QString &text, bool isWished)
{
    const QString identity = gameOcrTextIdentity(text);
    if (!holdsJapaneseLetter(text) || (m_shown.contains(identity) && !isWished))
        return;
    m_shown = {identity};
    m_game.found(text);
}

void LiveAiReading::takeAsRead(const QString &text)
{
    m_shown.append(gameOcrTextIdentity(text));
    if (!m_recent.isEmpty())
        remember(m_recent.last(), text);
}
