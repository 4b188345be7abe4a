#pragma once
#include "app/domain/chat/chat_engine.h"

// What the requests to all providers have in common.

// The newest row of the user, which a turn answers: all its requests are anchored to it.
std::optional<QString> currentUserMessageId(const ChatRows &rows);

// The provider's own search, with which a request offers no other tools.
inline bool isWebOnly(const ChatTurnRequest &request) { return request.webSearch && request.toolsAllowed; }
const QString &webSearchInstruction();

// The one estimate of how many tokens a text costs, for every provider.
qint64 estimateOpenAiTokens(QStringView text);
