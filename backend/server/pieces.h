#pragma once
#include "backend/server/http_front.h"

#include <chrono>

// Sends a body piece by piece into an answer that has begun, and then does `last`: ends it, for example.
void sendPieces(const HttpExchange &exchange, const QList<QByteArray> &pieces, std::chrono::milliseconds pause,
                const std::function<void()> &last);
