#include "app/domain/game/game_text.h"
#include "app/native/game_ocr/vocabulary/game_vocabulary_controller.h"
#include "platform/async/ended.h"

Task<> GameVocabularyController::resetNative()
{
    std::exchange(m_resetting, {}).cancel();
    const CancelToken reset = m_resetting;
    m_reset = Reset::Running;
    showSwitches();
    std::optional<qint64> barrier;
    try {
        barrier = co_await m_bridge->resetSession();
    } catch (const std::exception &) {
        // asked again when reading starts
    }
    if (reset.isCancelled() || !ref.mounted())
        co_return;
    m_reset = barrier ? Reset::Done : Reset::Failed;
    m_acceptedSequence = std::max(m_acceptedSequence, barrier.value_or(-1));
    showSwitches();
}

Task<> GameVocabularyController::resetBeforeReading()
{
    if (m_reset == Reset::Failed)
        co_await resetNative();
}

// The reset also ends what has just been started. A run of a profile is not ours to start again.
Task<> GameVocabularyController::resetAndStart()
{
    m_profileWasStopped = false;
    co_await resetNative();
    if (ref.mounted() && m_reset == Reset::Done && !m_profileWasStopped)
        co_await ended(m_bridge->start());
}

void GameVocabularyController::receive(const GameOcrEvent &event)
{
    if (const auto *state = std::get_if<GameOcrStateEvent>(&event))
        receiveState(*state);
    else if (const auto *result = std::get_if<GameOcrResultEvent>(&event))
        receiveResult(*result, false);
    else if (const auto *word = std::get_if<GameWordActionEvent>(&event))
        act(word->action).detach();
    else if (const auto *command = std::get_if<GameOcrProfileCommandEvent>(&event))
        m_profileWasStopped = m_profileWasStopped || command->action == GameProfileAction::stop;
}

void GameVocabularyController::receiveState(const GameOcrStateEvent &event)
{
    if (!m_states.accept(event))
        return;
    const bool starts = event.running && !m_nativeRunning;
    m_nativeRunning = event.running;
    if (!event.running)
        useRecognizedText();
    else if (starts && m_reset == Reset::Failed)
        resetAndStart().detach();
}

void GameVocabularyController::receiveResult(const GameOcrResultEvent &result, bool isReplay)
{
    const bool isKnown = result.sequence < m_acceptedSequence || (result.sequence == m_acceptedSequence && !isReplay);
    if (isKnown || m_reset != Reset::Done || result.code == u"screen_permission_granted")
        return;
    if (result.code == u"session_cleared") {
        m_acceptedSequence = result.sequence;
        return clear();
    }
    const bool isReadByModel = m_live->isRunning() && result.source == GameOcrSource::screen;
    if (isReadByModel || (result.status != u"ok" && result.status != u"empty"))
        return;
    if (m_held.isHolding)
        return m_held.keep(result);
    m_acceptedSequence = m_screenSequence = result.sequence;
    std::exchange(m_comparison, {}).cancel();
    const QString identity = gameOcrTextIdentity(result.text);
    if (identity == m_acceptedIdentity)
        showSwitches();
    else if (!m_freshAiPicture.isEmpty() && result.source == GameOcrSource::screen)
        acceptUnlessRead(result, identity, userWork().until(m_comparison)).detach();
    else
        accept(result, identity);
}

// A model has read the screen since the last result: this one may be of the same picture, and know it worse.
Task<> GameVocabularyController::acceptUnlessRead(GameOcrResultEvent result, QString identity, UserWork work)
{
    QByteArray picture;
    try {
        picture = co_await m_bridge->imageForSequence(result.sequence);
    } catch (const std::exception &) {
        // then it counts as another one
    }
    if (!work.goesOn())
        co_return;
    if (m_held.isHolding) {
        m_held.keep(result);
    } else if (picture == std::exchange(m_freshAiPicture, {})) {
        m_acceptedIdentity = identity;
        showSwitches();
    } else {
        accept(result, identity);
    }
}

void GameVocabularyController::accept(const GameOcrResultEvent &result, const QString &identity)
{
    m_forOverlay = true;
    m_freshAiPicture.clear();
    m_acceptedIdentity = identity;
    m_snapshotSequence = result.sequence;
    const bool wasReading = cancelAiReading();
    const bool isForModel = m_autoAi && m_nativeRunning && result.source == GameOcrSource::screen;
    if (isForModel && userWork().goesOn() && holdsJapaneseLetter(result.text))
        readWithAi({.forOverlay = true, .automaticSource = result.text}).detach();
    else
        analyze(result.text, {.force = wasReading, .translateSource = true}).detach();
}

void GameVocabularyController::acceptProfileText(const QString &text, bool forOverlay)
{
    if (!ref.mounted() || m_reset != Reset::Done)
        return;
    if (m_held.isHolding)
        return m_held.keep({text, forOverlay});
    const bool isNewThere = forOverlay && !m_forOverlay;
    m_forOverlay = forOverlay;
    analyze(text, {.force = isNewThere, .translateSource = true}).detach();
}

void GameVocabularyController::holdLiveText(bool hold)
{
    m_held.isHolding = hold;
    if (hold) {
        useRecognizedText();
        return showSwitches();
    }
    const auto profileText = m_held.takeProfileText();
    const auto result = m_held.takeResult();
    showSwitches();
    if (profileText)
        acceptProfileText(profileText->text, profileText->forOverlay);
    else if (result)
        receiveResult(*result, true);
}
