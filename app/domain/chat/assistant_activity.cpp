#include "app/domain/chat/assistant_activity.h"

constinit const NotifierProvider<AssistantIdle> assistantIdleProvider{};
constinit const NotifierProvider<ConversationsFromElsewhere> conversationsFromElsewhereProvider{};
