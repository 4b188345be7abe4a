#pragma once
#include "app/data/services/providers/provider_error.h"

// What went wrong, by the status of a reply and its body, whatever that is.
ProviderError openAiErrorOf(int status, const QByteArray &body);
// The same by the error object of a stream.
ProviderError openAiErrorOf(const Json &error);
