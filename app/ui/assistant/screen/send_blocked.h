#pragma once
#include "app/data/chat/assistant_gate.h"

// Why no message can be sent now, in the interface's language; empty when one can.
QString sendBlockedText(AssistantGate gate, AiProvider provider);
