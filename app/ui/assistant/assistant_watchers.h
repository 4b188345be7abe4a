#pragma once
#include "app/ui/assistant/view_model/assistant_view_model.h"
#include "platform/state/provider_watcher.h"

// The open conversation: `.state.value` is an AssistantState.
class AssistantConversation : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AssistantConversation() : ProviderWatcher(watching(assistantViewModelProvider)) {}
};
