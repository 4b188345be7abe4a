#include "app/data/game/game_failure_code.h"
#include "app/data/local/locale_controller.h"
#include "app/domain/game/game_text.h"
#include "app/native/game_ocr/vocabulary/game_vocabulary_controller.h"

Task<> GameVocabularyController::analyze(QString text, Analysis how)
{
    if (!ref.mounted())
        co_return;
    const bool isTooLong = text.size() > longestGameText;
    const Analysed now{isTooLong ? text : gameOcrTextIdentity(text), ref.read(localeProvider)};
    const bool isSameText = m_analysed && m_analysed->identity == now.identity;
    const QString kept = isSameText ? m_translation->source() : QString();
    const bool translatesAnew = m_translation->setSource(how.translateSource && !isTooLong ? text : kept);
    if (!how.force && m_analysed == now) {
        if (translatesAnew)
            refresh();
        co_return;
    }
    m_analysed = now;
    m_lookup.cancel();
    m_lookup = CancelToken();
    const UserWork work = userWork().until(m_lookup);
    if (!how.fromAi)
        cancelAiReading();
    m_saveFailure.clear();

    if (isTooLong) {
        showNoNewWords(GameVocabularyPhase::error, u"invalidText"_s, {});
    } else if (!work.goesOn() || text.trimmed().isEmpty()) {
        showNoNewWords(GameVocabularyPhase::idle, work.goesOn() ? u"empty"_s : u"loginRequired"_s, text);
    } else {
        change([&](GameVocabularySnapshot &next) {
            next.phase = GameVocabularyPhase::loading;
            next.code = how.fromAi ? u"ai_reading"_s : u"looking"_s;
            next.sourceText = text;
        });
        co_await lookUp(text, how, now.language, work);
    }
}

// Those of the same text stay until it has been looked up again.
void GameVocabularyController::showNoNewWords(GameVocabularyPhase phase, const QString &code, const QString &text)
{
    if (m_foundIn != gameOcrTextIdentity(text))
        m_words.take({}, ref.read(localeProvider));
    change([&](GameVocabularySnapshot &next) {
        next.phase = phase;
        next.code = code;
        next.sourceText = text;
    });
}

Task<> GameVocabularyController::lookUp(QString text, Analysis how, AppLanguage language, UserWork work)
{
    GameTextLookup found;
    QString failure;
    try {
        found = co_await ref.read(gameDictionaryRepositoryProvider)->lookupText(text, work, language);
    } catch (const std::exception &) {
        failure = gameFailureCode(std::current_exception(), u"lookupFailed"_s);
    }
    if (!work.goesOn())
        co_return;
    if (!failure.isEmpty()) {
        showNoNewWords(GameVocabularyPhase::error, failure, text);
        co_return;
    }
    if (ref.read(localeProvider) != language) { // and nobody has asked for the meanings in the other one
        co_await analyze(text, {.force = true, .fromAi = how.fromAi});
        co_return;
    }
    m_words.take(found, language);
    m_foundIn = gameOcrTextIdentity(text);
    change([&](GameVocabularySnapshot &next) {
        next.phase = GameVocabularyPhase::ready;
        next.code = !found.failed.isEmpty() ? u"partial"_s : m_words.rows().isEmpty() ? u"noWords"_s : u"found"_s;
    });
    markRegistered(work).detach();
}

Task<> GameVocabularyController::markRegistered(UserWork work)
{
    const QList<DictionaryResult> entries = m_words.inDictionary();
    if (entries.isEmpty())
        co_return;
    try {
        const auto repository = ref.read(gameDictionaryRepositoryProvider);
        const int saves = m_words.saves();
        const auto registered = co_await repository->registered(entries, work);
        if (!work.goesOn())
            co_return;
        if (m_words.saves() != saves) // the answer may be older than the last of them
            co_return co_await markRegistered(work);
        m_words.setRegistered(registered);
        refresh();
    } catch (const std::exception &) {
        // the words are there without their marks
    }
}

Reply GameVocabularyController::analyzeEdited(const QString &text)
{
    m_comparison.cancel();
    m_freshAiPicture.clear();
    m_held.forget();
    m_held.isHolding = false;
    const bool wasReading = cancelAiReading();
    m_live->takeAsRead(text);
    const bool hasFailed = state().snapshot.phase == GameVocabularyPhase::error;
    return analyze(text, {.force = wasReading || hasFailed, .translateSource = true});
}
