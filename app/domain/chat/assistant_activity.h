#pragma once
#include "platform/state/provider.h"

// What the assistant's screens and whatever works on conversations beside them tell each other.

// `working`: a reply is being written or confirmed changes are being carried out. The assistant says so; until it does,
// it does nothing. What waits for the learner may wait all day, and holds nobody up.
enum class AssistantWork { none, working };
class AssistantActivity : public Notifier<AssistantWork>
{
    Q_OBJECT
public:
    AssistantWork build() override { return AssistantWork::none; }
    void set(AssistantWork work) { setState(work); }
};
extern const NotifierProvider<AssistantActivity> assistantActivityProvider;

// Grows when conversations have changed that a screen may show: they came from another device.
class ConversationsFromElsewhere : public Notifier<int>
{
    Q_OBJECT
public:
    int build() override { return 0; }
    void tell() { setState(state() + 1); }
};
extern const NotifierProvider<ConversationsFromElsewhere> conversationsFromElsewhereProvider;
