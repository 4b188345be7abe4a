#pragma once
#include "platform/state/provider.h"

// What the assistant's screens and whatever works on conversations beside them tell each other.

// Whether no reply is under way, and none waits to be sent or confirmed. Its screens say so; until they do, it is.
class AssistantIdle : public Notifier<bool>
{
    Q_OBJECT
public:
    bool build() override { return true; }
    void set(bool isIdle) { setState(isIdle); }
};
extern const NotifierProvider<AssistantIdle> assistantIdleProvider;

// Grows when conversations have changed that a screen may show: they came from another device.
class ConversationsFromElsewhere : public Notifier<int>
{
    Q_OBJECT
public:
    int build() override { return 0; }
    void tell() { setState(state() + 1); }
};
extern const NotifierProvider<ConversationsFromElsewhere> conversationsFromElsewhereProvider;
