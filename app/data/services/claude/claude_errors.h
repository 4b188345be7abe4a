#pragma once
#include "app/data/services/providers/provider_error.h"

// What Claude's service says of a request that it refuses, or breaks off.
ProviderError claudeErrorOf(int status, const QByteArray &body);
ProviderError claudeErrorIn(const Json &error); // the "error" object of an event or a reply
