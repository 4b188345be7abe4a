#include "app/ui/game_ocr/profiles/ai_readings.h"

#include "app/ui/game_ocr/game_ocr_messages.h"
#include "platform/async/ended.h"

using namespace Qt::StringLiterals;

static Json attemptOf(const AiReading &reading, const GameAiAccess &access, const QString &status,
                      const QString &text = {})
{
    return GameProfileAiAttempt{.observationId = reading.observation.id,
                                .provider = nameOf(access.provider),
                                .model = access.modelId(),
                                .status = status,
                                .automatic = reading.automatic,
                                .text = text}
        .toRecord();
}

Task<> AiReadings::offer(AiReading reading)
{
    const Request request{reading, m_session->ref.read(gameAiAccessProvider), m_wanted};
    if (!m_isBusy) {
        send(request).detach();
    } else if (m_waiting && !m_waiting->reading.automatic && reading.automatic) {
        request.done.complete();
    } else {
        const auto replaced = std::exchange(m_waiting, request);
        if (replaced && replaced->reading.automatic)
            noteSkipped(*replaced).detach();
        if (replaced)
            replaced->done.complete();
    }
    return request.done.task();
}

void AiReadings::cancel()
{
    std::exchange(m_wanted, {}).cancel();
    if (const auto waiting = std::exchange(m_waiting, std::nullopt))
        waiting->done.complete();
}

bool AiReadings::mayReadByItself(const CaptureRegion &region) const
{
    const auto access = m_session->ref.read(gameAiAccessProvider);
    if (m_isPaused || !access.isAvailable())
        return false;
    const auto &run = m_session->run;
    return run->mode == ProfileRun::AiOnly ? run->access == access : region.aiProvider == nameOf(access.provider);
}

bool AiReadings::isWanted(const Request &request) const
{
    return !request.wanted.isCancelled() && m_session->goesOn() &&
           m_session->ref.read(gameAiAccessProvider) == request.access && request.access.isAvailable() &&
           !(request.reading.automatic && m_isPaused);
}

Task<> AiReadings::send(Request request)
{
    m_isBusy = true;
    const Task<> reading = read(request);
    co_await ended(reading);
    if (reading.failure() && isWanted(request))
        co_await takeFailure(request, gameFailureCode(reading.failure(), u"storageError"_s));
    m_isBusy = false;
    goOn(); // first: whoever waits for this one may offer another
    request.done.complete();
    m_session->tellChanged();
}

void AiReadings::goOn()
{
    const auto next = std::exchange(m_waiting, std::nullopt);
    if (next && isWanted(*next))
        send(*next).detach();
    else if (next)
        next->done.complete();
}

Task<> AiReadings::read(Request request)
{
    const bool isNoted = co_await noteRequest(request);
    if (!isNoted || !isWanted(request)) // others had their turn since
        co_return;
    const auto recognize = m_session->ref.read(gameAiOcrRecognizerProvider);
    const QString text = co_await recognize(request.reading.picture, request.wanted);
    co_await take(request, text);
}

Task<bool> AiReadings::noteRequest(Request request)
{
    const auto turn = co_await m_session->turn();
    if (!isWanted(request))
        co_return false;
    co_await m_session->append(request.reading.observation.runId,
                               {attemptOf(request.reading, request.access, u"requested"_s)});
    m_session->tellChanged();
    co_return isWanted(request);
}

Task<> AiReadings::take(Request request, QString text)
{
    const auto turn = co_await m_session->turn();
    if (!isWanted(request))
        co_return;
    const AiReading &reading = request.reading;
    const bool isEmpty = text.trimmed().isEmpty();
    QList<Json> records{attemptOf(reading, request.access, isEmpty ? u"empty"_s : u"ok"_s, text)};
    OcrObservation read = reading.observation;
    read.text = text;
    read.source = u"ai"_s;
    read.isNew = !m_session->history->hasShown(read.regionId, text);
    const bool becomesText = reading.isText && !isEmpty;
    if (becomesText)
        records << read.toRecord();
    co_await m_session->append(read.runId, records);
    if (reading.automatic)
        m_session->aiFailure.clear();
    if (becomesText && isWanted(request))
        show(request, read);
}

// Only while the region still shows what was read.
void AiReadings::show(const Request &request, const OcrObservation &read)
{
    const AiReading &reading = request.reading;
    const auto &run = m_session->run;
    const bool isOfLiveAi = m_session->isRunning && run->isLive() &&
                            (reading.automatic || (reading.forOverlay && run->mode == ProfileRun::AiOnly));
    const auto &frames = isOfLiveAi ? run->handledFrames : run->lastFrames;
    if (frames.value(read.regionId) != read.frameKey)
        return;
    run->latest.insert(read.regionId, read);
    if (isOfLiveAi || reading.forOverlay)
        m_session->publishLatest();
    else if (!reading.automatic)
        m_session->publish({read.text}, false);
    else if (read.isNew)
        m_session->publish({read.text});
}

Task<> AiReadings::takeFailure(Request request, QString code)
{
    static const QStringList ofAccount{u"authFailed"_s, u"billing"_s, u"rateLimited"_s, u"modelUnavailable"_s};
    const auto turn = co_await m_session->turn();
    if (!isWanted(request))
        co_return;
    const Task<> noted =
        m_session->append(request.reading.observation.runId, {attemptOf(request.reading, request.access, code)});
    co_await ended(noted);
    m_isPaused |= ofAccount.contains(code);
    m_session->aiFailure = noted.failure() ? u"storageError"_s : code;
}

Task<> AiReadings::noteSkipped(Request request)
{
    const auto turn = co_await m_session->turn();
    if (!isWanted(request))
        co_return;
    const Task<> noted = m_session->append(request.reading.observation.runId,
                                           {attemptOf(request.reading, request.access, u"skipped"_s)});
    co_await ended(noted);
    if (noted.failure())
        m_session->fail(noted.failure());
    m_session->tellChanged();
}
