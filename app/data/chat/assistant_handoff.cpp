#include "app/data/chat/assistant_handoff.h"

#include "app/data/auth/auth_controller.h"

std::optional<AssistantHandoff> AssistantPrefill::build()
{
    ref.watch(currentUserIdProvider);
    return {};
}

void AssistantPrefill::offer(ChatScope scope, std::optional<QString> question)
{
    if (question && question->trimmed().isEmpty())
        question.reset();
    setState(AssistantHandoff{std::move(question), std::move(scope)});
}

std::optional<AssistantHandoff> AssistantPrefill::take()
{
    const auto handoff = state();
    if (handoff)
        setState({});
    return handoff;
}

constinit const NotifierProvider<AssistantPrefill> assistantPrefillProvider{};
