#include "app/ui/assistant/screen/send_blocked.h"

#include "l10n/texts.h"

QString sendBlockedText(AssistantGate gate, AiProvider provider)
{
    const QString label = infoOf(provider).label;
    switch (gate) {
    case AssistantGate::intro:
        return textOf("aiGate.sendBlockedIntro");
    case AssistantGate::openAiConsentMissing:
        return textOf("aiGate.sendBlockedConsent", {{"label", label}});
    case AssistantGate::openAiKeyChecking:
        return textOf("aiGate.sendBlockedKeyChecking");
    case AssistantGate::openAiKeyMissing:
        return textOf("aiGate.sendBlockedKeyMissing", {{"label", label}});
    case AssistantGate::chat:
        break;
    }
    return {};
}
