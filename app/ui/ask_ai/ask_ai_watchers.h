#pragma once
#include "app/data/chat/assistant_gate.h"
#include "platform/state/provider_watcher.h"

// Whether the assistant can chat; `step` is the name of an AssistantGate.
class AssistantGateState : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString step READ step NOTIFY stateChanged)
public:
    AssistantGateState() : ProviderWatcher(watching(assistantGateProvider)) {}
    QString step() const { return state().isValid() ? nameOf(state().value<AssistantGate>()) : QString(); }
};
