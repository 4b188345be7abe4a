#pragma once
#include "app/domain/chat/chat_action.h"
#include "app/domain/chat/chat_engine.h"

class ChatRepository;

// What comes of a call that wants to change something: what the model is told, and all that the turn has proposed by
// then.
struct ProposedActions
{
    ToolResultBlock told;
    QList<PreparedChatAction> all;
};
// Never fails: what cannot be proposed is explained to the model.
Task<ProposedActions> proposeActions(std::shared_ptr<ChatRepository> chat, InferToolCall call,
                                     QList<PreparedChatAction> earlier);

// The selection once one of the actions has been ticked or not: none stays without what it depends on.
QSet<int> withSelection(const QList<PreparedChatAction> &actions, QSet<int> selected, int index, bool isSelected);
