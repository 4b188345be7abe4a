#pragma once
#include "app/domain/chat/chat_engine.h"

inline constexpr qint64 largestResponsesRequest = 1'033'616; // estimated tokens

// The body of a request for a streamed reply; none without a row of the user, or when it would be too large even with
// nothing but the present turn.
std::optional<Json> buildResponsesRequest(const ChatTurnRequest &request, const QString &modelId);

qint64 estimateOpenAiBodyTokens(const Json &body);
