#include "app/data/services/providers/provider_error.h"

#include <cmath>

using namespace std::chrono_literals;

namespace {

struct Known
{
    const char *code;
    InferFailure failure;
};

Known knownOf(ProviderError error)
{
    switch (error) {
    case ProviderError::keyMissing:
        return {"key_missing", InferFailure::keyMissing};
    case ProviderError::auth:
        return {"auth", InferFailure::authRejected};
    case ProviderError::region:
        return {"region", InferFailure::regionUnsupported};
    case ProviderError::permission:
        return {"permission", InferFailure::permissionDenied};
    case ProviderError::modelUnavailable:
        return {"model_unavailable", InferFailure::modelUnavailable};
    case ProviderError::billing:
        return {"billing", InferFailure::quotaExhausted};
    case ProviderError::rateLimited:
        return {"rate_limited", InferFailure::rateLimited};
    case ProviderError::unavailable:
        return {"unavailable", InferFailure::overloaded};
    case ProviderError::network:
        return {"network", InferFailure::network};
    case ProviderError::inputTooLarge:
        return {"input_too_large", InferFailure::contextOverflow};
    case ProviderError::badRequest:
        return {"bad_request", InferFailure::badRequest};
    case ProviderError::unexpected:
        return {"unexpected", InferFailure::engineFailed};
    case ProviderError::timeout:
        return {"timeout", InferFailure::timeout};
    case ProviderError::streamInterrupted:
        return {"stream_interrupted", InferFailure::network};
    case ProviderError::streamMalformed:
        return {"stream_malformed", InferFailure::engineFailed};
    case ProviderError::contentFiltered:
        return {"content_filtered", InferFailure::contentFiltered};
    case ProviderError::refused:
        return {"refused", InferFailure::contentFiltered};
    case ProviderError::attachmentRejected:
        return {"attachment_rejected", InferFailure::attachmentRejected};
    }
    Q_UNREACHABLE();
}

} // namespace

InferFailure failureOf(ProviderError error) { return knownOf(error).failure; }

InferError errorOf(AiProvider provider, ProviderError error)
{
    const Known known = knownOf(error);
    return {.code = nameOf(provider) + u'.' + QLatin1String(known.code), .failure = known.failure};
}

std::optional<std::chrono::milliseconds> parseRetryAfter(const QByteArray &header)
{
    bool isNumber = false;
    const double seconds = header.trimmed().toDouble(&isNumber);
    if (!isNumber || !(seconds >= 0 && seconds < 1e9))
        return {};
    return std::chrono::milliseconds(std::llround(seconds * 1000));
}

std::optional<std::chrono::milliseconds> retryDelay(ProviderError error, int attempt,
                                                    std::optional<std::chrono::milliseconds> retryAfter, double jitter)
{
    const bool isBusy = error == ProviderError::rateLimited || error == ProviderError::unavailable;
    const int most = isBusy ? 2 : error == ProviderError::network ? 1 : 0;
    if (attempt >= most)
        return {};
    if (isBusy && retryAfter)
        return *retryAfter <= 10s ? retryAfter : std::nullopt;
    return std::chrono::milliseconds(std::llround((attempt == 0 ? 1000 : 3000) * jitter));
}
