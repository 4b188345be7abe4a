#include "app/ui/assistant/bubble/reply_status.h"

#include "l10n/texts.h"
#include "platform/state/provider_watcher.h"

QList<ReplyAction::Value> replyActionsFor(const ChatMessage &row, AssistantGate gate)
{
    using enum ReplyAction::Value;
    const bool isWhole = row.status == ChatMessageStatus::complete || row.status == ChatMessageStatus::streaming;
    if (row.role != ChatRole::assistant || isWhole)
        return {};
    switch (gate) {
    case AssistantGate::intro:
        return {OpenSettings};
    case AssistantGate::openAiConsentMissing:
        return {ReviewConsent};
    case AssistantGate::openAiKeyChecking:
        return {};
    case AssistantGate::openAiKeyMissing:
        return {EnterKey};
    case AssistantGate::chat:
        break;
    }
    return {row.status == ChatMessageStatus::truncated ? ContinueReply : Resend};
}

FailureCopy failureCopy(const ChatMessage &row, bool stoppedEarly, AiProvider selected)
{
    return {textOf("assistant.responseFailed"), textOf("assistant.responseFailedHint")};
}

FailureCopy ReplyStatus::failureOf(const AssistantRow &row, bool stoppedEarly) const
{
    const AiProvider selected = providerContainerOf(parent())->read(aiChatSettingsProvider).provider;
    return failureCopy(*row.message, stoppedEarly, selected);
}

QList<int> ReplyStatus::actionsFor(const AssistantRow &row, const QString &gate)
{
    QList<int> actions;
    for (const ReplyAction::Value action : replyActionsFor(*row.message, fromName<AssistantGate>(gate).value()))
        actions += action;
    return actions;
}
