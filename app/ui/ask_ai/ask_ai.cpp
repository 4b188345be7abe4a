#include "app/ui/ask_ai/ask_ai.h"

#include "app/config/env.h"
#include "app/data/chat/assistant_gate.h"
#include "app/data/chat/assistant_handoff.h"
#include "app/domain/chat/prompt_text.h"
#include "app/ui/ask_ai/setup_flow.h"
#include "platform/state/provider_watcher.h"

QVariant AskAi::generalScope() { return QVariant::fromValue(::generalScope()); }
QVariant AskAi::wordScope(const QString &wordId) { return QVariant::fromValue(chatScope(WordChatScope{wordId})); }
QVariant AskAi::wordbookScope(const QString &wordbookId)
{
    return QVariant::fromValue(chatScope(WordbookScope{wordbookId}));
}

QString AskAi::quoted(const QString &name) { return sanitizeForPrompt(name, longestName); }

QUrl AskAi::keyGuide(const QString &provider)
{
    return QUrl(Env::webSite() + u"/guide/ai/#%1-api-key"_s.arg(provider));
}

QString AskAi::step() const { return nameOf(providerContainerOf(parent())->read(assistantGateProvider)); }

Reply AskAi::setUp(const QVariantMap &options) const
{
    const QString provider = options.value(u"provider"_s).toString();
    return runAiSetupFlow(providerContainerOf(parent()), parent(),
                          {.keyReason = options.value(u"keyReason"_s).toBool(),
                           .provider = provider.isEmpty() ? std::nullopt : std::optional(aiProviderFromName(provider)),
                           .replaceKey = options.value(u"replaceKey"_s).toBool(),
                           .consentOnly = options.value(u"consentOnly"_s).toBool()});
}

void AskAi::offer(const QVariant &scope, const QString &question) const
{
    providerContainerOf(parent())
        ->notifier(assistantPrefillProvider)
        .offer(scope.value<ChatScope>(), question.isEmpty() ? std::nullopt : std::optional(question));
}
