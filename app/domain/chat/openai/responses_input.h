#pragma once
#include "app/domain/chat/chat_engine.h"

inline constexpr qint64 largestResponsesRequest = 1'018'000;       // estimated tokens
inline constexpr qint64 largestResponsesRequestBytes = 50'000'000; // the service refuses more

// The body of a request for a streamed reply; none without a row of the user, or when it would be too large even with
// nothing but the present turn.
std::optional<Json> buildResponsesRequest(const ChatTurnRequest &request, const QString &modelId);

// Of a body without attachments.
qint64 estimateOpenAiBodyTokens(const Json &body);
