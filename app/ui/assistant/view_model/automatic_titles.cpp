#include "app/ui/assistant/view_model/automatic_titles.h"

#include "app/data/chat/ai_chat_settings.h"
#include "app/data/chat/ai_usage_stats.h"
#include "app/data/chat/chat_titles.h"
#include "app/data/chat/local_chat_session_store.h"
#include "platform/async/ended.h"

AutomaticTitles::AutomaticTitles(Ref ref, UserWork work) : m_ref(std::move(ref)), m_work(std::move(work))
{
    const auto generator = m_ref.read(chatTitleGeneratorProvider);
    m_ref.listen(aiChatSettingsProvider, [generator](const AiChatSettings &before, const AiChatSettings &now) {
        const bool isWithdrawn = before.providerConsented() && !now.providerConsented();
        if (!now.useAi || now.selectedModel() != before.selectedModel() || isWithdrawn)
            generator->cancelAll();
    });
    m_ref.onDispose([generator] { generator->cancelAll(); });
}

// Only the model that the learner has agreed to and still wants.
bool AutomaticTitles::mayAsk(const ChatEngine &engine) const
{
    if (!m_work.goesOn())
        return false;
    const AiChatSettings settings = m_ref.read(aiChatSettingsProvider);
    const ChatCapabilities selected =
        ChatCapabilities::withModel(infoOf(settings.provider).engine, infoOf(settings.selectedModel()).id);
    return settings.useAi && settings.providerConsented() && engine.capabilities().id == selected.id;
}

Task<> AutomaticTitles::make(QString sessionKey, ChatRow question, ChatRow reply, std::shared_ptr<ChatEngine> engine,
                             QString language)
{
    co_await ended(tryToMake(sessionKey, question, reply, engine, language));
}

Task<> AutomaticTitles::tryToMake(QString sessionKey, ChatRow question, ChatRow reply,
                                  std::shared_ptr<ChatEngine> engine, QString language)
{
    const auto isBlank = [](const ChatRow &row) { return textOf(*row).trimmed().isEmpty(); };
    if (!mayAsk(*engine) || isBlank(question) || isBlank(reply))
        co_return;
    const auto store = m_ref.read(chatSessionStoreProvider);
    const bool isFirst = co_await store->reserveAutomaticTitle(sessionKey);
    if (!isFirst || !mayAsk(*engine))
        co_return;

    const QString model = engine->capabilities().id;
    auto &stats = m_ref.notifier(aiUsageStatsProvider);
    const ChatTitleResult made =
        co_await m_ref.read(chatTitleGeneratorProvider)
            ->generate(reply, engine, language, [&] { stats.recordInferenceStarted(model); }, question);
    if (!m_work.goesOn())
        co_return;
    if (made.cancelled)
        stats.recordCancelled(model);
    else if (made.done)
        stats.recordInferenceDone(model, made.durationMs, *made.done);
    else
        stats.recordInferenceError(model);

    if (made.title && mayAsk(*engine) && co_await store->completeAutomaticTitle(sessionKey, *made.title) &&
        m_work.goesOn())
        m_ref.notifier(chatSessionIndexRevisionProvider).bump();
}
