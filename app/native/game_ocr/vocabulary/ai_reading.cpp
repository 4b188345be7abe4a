#include "app/data/game/game_failure_code.h"
#include "app/domain/game/game_text.h"
#include "app/native/game_ocr/vocabulary/game_vocabulary_controller.h"
#include "platform/async/ended.h"
#include "platform/async/is_a.h"

// The game has been closed, most likely, and whatever stands in its place is none of the model's business.
static constexpr int mostEmptyReadings = 30;
static const auto noTextForLong = u"empty"_s;

bool GameVocabularyController::canReadScreenWithAi() const
{
    return !m_aiReading && !m_held.isHolding && m_reset != Reset::Running;
}

bool GameVocabularyController::canReadWithAi() const
{
    return m_screenSequence >= 0 && !m_aiReading && !m_held.isHolding;
}

Reply GameVocabularyController::readWithAi(bool captureFresh) { return readWithAi({.captureFresh = captureFresh}); }

CancelToken GameVocabularyController::beginAiReading()
{
    m_aiReading = CancelToken();
    return *m_aiReading;
}

bool GameVocabularyController::cancelAiReading()
{
    m_automaticSource.reset();
    const auto reading = std::exchange(m_aiReading, std::nullopt);
    if (reading)
        reading->cancel();
    return reading.has_value();
}

Task<> GameVocabularyController::readWithAi(AiReading how)
{
    if (how.captureFresh)
        co_await resetBeforeReading();
    const bool isPossible = how.captureFresh ? canReadScreenWithAi() && m_reset == Reset::Done : canReadWithAi();
    if (!ref.mounted() || !isPossible || !userWork().goesOn())
        co_return;
    const UserWork work = showAiReading(how);
    const Task<> read = readPicture(how, work);
    co_await ended(read);
    if (read.failure() && work.goesOn())
        failAiReading(read.failure(), how.automaticSource.has_value());
    if (!work.goesOn())
        co_return;
    m_aiReading.reset();
    change([](GameVocabularySnapshot &) {});
}

UserWork GameVocabularyController::showAiReading(const AiReading &how)
{
    m_lookup.cancel();
    m_comparison.cancel();
    m_freshAiPicture.clear();
    if (how.captureFresh)
        m_acceptedIdentity.reset();
    m_forOverlay = how.forOverlay;
    m_saveFailure.clear();
    const UserWork work = userWork().until(beginAiReading());
    m_automaticSource = how.automaticSource;
    if (how.automaticSource) {
        m_translation->setSource({});
        m_aiFailure.clear();
    }
    change([&](GameVocabularySnapshot &next) {
        next.phase = GameVocabularyPhase::loading;
        next.code = u"ai_reading"_s;
        if (how.automaticSource)
            next.sourceText = boundedText(*how.automaticSource, longestGameText);
    });
    return work;
}

Task<> GameVocabularyController::readPicture(AiReading how, UserWork work)
{
    const QByteArray picture = co_await pictureToRead(how.captureFresh);
    if (!work.goesOn())
        co_return;
    const QString text = co_await ref.read(gameAiOcrRecognizerProvider)(picture, work.token());
    if (!work.goesOn())
        co_return;
    if (how.captureFresh)
        m_freshAiPicture = picture;
    co_await takeAiText(text, how.automaticSource.has_value());
}

Task<QByteArray> GameVocabularyController::pictureToRead(bool captureFresh)
{
    const qint64 sequence = m_screenSequence;
    if (captureFresh) {
        try {
            co_return co_await m_bridge->captureImage();
        } catch (const ChannelFailure &failure) {
            // With our window in front of the game, the learner means what was read last.
            const bool hasNoView = failure.code == u"region_covered" || failure.code == UnknownMethod().code;
            if (sequence < 0 || !hasNoView)
                throw;
        }
    }
    co_return co_await m_bridge->imageForSequence(sequence);
}

Task<> GameVocabularyController::takeAiText(QString text, bool isAutomatic)
{
    if (!isAutomatic) {
        co_await analyze(text, {.force = true, .fromAi = true, .translateSource = true});
    } else if (holdsJapaneseLetter(text)) {
        co_await analyze(text, {.force = true, .translateSource = true});
    } else {
        useRecognizedText();
    }
}

static QString codeOf(const std::exception_ptr &failure) { return gameFailureCode(failure, u"unavailable"_s); }

// The next picture would fail as well, until the user has done something about it.
static bool isLasting(const QString &code)
{
    static const QStringList lasting{u"loginRequired"_s, u"aiConsentRequired"_s, u"providerConsentRequired"_s,
                                     u"keyRequired"_s,   u"authFailed"_s,        u"billing"_s,
                                     u"rateLimited"_s,   u"modelUnavailable"_s,  noTextForLong};
    return lasting.contains(code);
}

void GameVocabularyController::noteAiFailure(const QString &code)
{
    m_aiFailure = code;
    m_hasSavedSince = false;
}

void GameVocabularyController::failAiReading(const std::exception_ptr &failure, bool isAutomatic)
{
    const QString code = codeOf(failure);
    m_freshAiPicture.clear();
    if (!isAutomatic) {
        return change([&](GameVocabularySnapshot &next) {
            next.phase = GameVocabularyPhase::error;
            next.code = boundedText(u"ai:"_s + code, 64);
        });
    }
    if (isLasting(code))
        disableAutoAi();
    noteAiFailure(u"ai:"_s + code);
    useRecognizedText();
}

void GameVocabularyController::useRecognizedText()
{
    const auto text = m_automaticSource;
    if (!text)
        return;
    cancelAiReading();
    analyze(*text, {.force = true, .translateSource = true}).detach();
}

void GameVocabularyController::setAutoAi(bool on)
{
    if (on == (m_autoAi != nullptr))
        return;
    if (on) {
        if (userWork().goesOn())
            m_autoAi = switchedOn(ref, gameVisionConfigurationProvider, [this] { setAutoAi(false); });
        if (!m_autoAi)
            return;
        m_aiFailure.clear();
        tellLiveAi();
    } else {
        stopLiveAi();
        disableAutoAi();
        useRecognizedText();
    }
    refresh();
}

void GameVocabularyController::disableAutoAi()
{
    m_autoAi.reset();
    m_aiFailure.clear();
    tellLiveAi();
}

// The hotkeys and the window above the game then start and stop our reading.
void GameVocabularyController::tellLiveAi(bool begins)
{
    const bool isOn = m_autoAi != nullptr;
    ended(m_bridge->configureLiveAi(isOn, isOn && begins)).detach();
}

Reply GameVocabularyController::readImmediatelyWithAi()
{
    if (!m_autoAi || !canReadScreenWithAi())
        return Task<>::ready();
    if (!m_live->isRunning())
        return readWithAi({.captureFresh = true, .forOverlay = true});
    m_live->readNow();
    return Task<>::ready();
}

Reply GameVocabularyController::startLiveAi() { return beginLiveAi(); }

Task<> GameVocabularyController::beginLiveAi()
{
    co_await resetBeforeReading();
    if (!ref.mounted() || !m_autoAi || m_live->isRunning() || !canReadScreenWithAi() || m_reset != Reset::Done)
        co_return;
    m_aiFailure.clear();
    m_emptyReadings = 0;
    tellLiveAi(true); // first: it ends the captures that are under way
    m_live->start();
    refresh();
}

Reply GameVocabularyController::stopLiveAi()
{
    if (!m_live->isRunning())
        return m_live->stop();
    const Task<> stopped = m_live->stop();
    cancelAiReading();
    tellLiveAi();
    refresh();
    return stopped;
}

LiveAiReading::Game GameVocabularyController::liveGame()
{
    return {.isHeld = [this] { return m_held.isHolding || m_aiReading; },
            .capture = [this] { return m_bridge->captureImage(); },
            .read = [this](const QByteArray &picture) { return readLivePicture(picture); },
            .found = [this](const QString &text) { acceptProfileText(text); },
            .failed =
                [this](const std::exception_ptr &failure) {
                    const QString code = codeOf(failure);
                    noteAiFailure(isA<ChannelFailure>(failure) ? code : u"ai:"_s + code);
                    tellLiveAi();
                    refresh();
                }};
}

Task<std::optional<QString>> GameVocabularyController::readLivePicture(QByteArray picture)
{
    const UserWork work = userWork().until(beginAiReading());
    refresh();
    QString text;
    std::exception_ptr failure;
    try {
        text = co_await ref.read(gameAiOcrRecognizerProvider)(picture, work.token());
        m_emptyReadings = holdsJapaneseLetter(text) ? 0 : m_emptyReadings + 1;
        if (m_emptyReadings == mostEmptyReadings)
            throw GameAiOcrFailure(noTextForLong);
    } catch (...) {
        failure = std::current_exception();
    }
    if (!work.goesOn())
        co_return std::nullopt;
    m_aiReading.reset();
    noteAiFailure(failure ? u"ai:"_s + codeOf(failure) : QString());
    refresh();
    if (failure && isLasting(codeOf(failure)))
        std::rethrow_exception(failure);
    co_return text;
}
