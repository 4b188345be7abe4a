#include "app/domain/chat/assistant_activity.h"

constinit const NotifierProvider<AssistantActivity> assistantActivityProvider{};
constinit const NotifierProvider<ConversationsFromElsewhere> conversationsFromElsewhereProvider{};
