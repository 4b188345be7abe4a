#pragma once
#include "app/domain/chat/ai_provider.h"
#include "app/ui/core/overlays.h"

// Asks whether something may be sent to a model. False when dismissed.
Task<bool> askForGameAi(std::shared_ptr<Overlays> overlays, QString title, QString message, QString confirmKey);
// Asks whether one capture may be sent to this provider.
Task<bool> askToSendCapture(std::shared_ptr<Overlays> overlays, AiProvider provider,
                            QString confirmKey = u"game-profile-ai-confirm"_s);
