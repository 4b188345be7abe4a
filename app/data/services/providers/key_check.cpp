#include "app/data/services/providers/key_check.h"

#include "app/data/services/providers/provider_api.h"
#include "app/data/services/providers/provider_client.h"

static constexpr qsizetype largestReply = 16 * 1024;

static Task<std::optional<InferFailure>> check(std::shared_ptr<HttpClient> client, ByokApiKey key, CancelToken cancel)
{
    const ProviderApi &api = apiOf(key.provider());
    HttpRequest request = api.request(key);
    request.body = jsonText(api.keyQuestion());
    request.cancel = cancel;
    try {
        const HttpReply reply = co_await askProvider(key.provider(), client, std::move(request), {});
        const ReplyStart start = co_await readAtMost(reply, largestReply);
        if (cancel.isCancelled())
            co_return InferFailure::engineFailed;
        if (start.isIdle)
            co_return InferFailure::timeout;
        const auto answer = readObject(start.bytes);
        const auto error = answer ? api.keyAnswer(*answer) : ProviderError::unexpected;
        co_return error ? std::optional(failureOf(*error)) : std::nullopt;
    } catch (const ProviderFailure &failure) {
        co_return failureOf(failure.error);
    } catch (...) {
        co_return InferFailure::engineFailed;
    }
}

constinit const Provider<KeyCheck, AiProvider> keyCheckOf{[](Ref ref, const AiProvider &provider) -> KeyCheck {
    return [client = ref.watch(providerClientOf(provider))](ByokApiKey key, CancelToken cancel) {
        return check(client, std::move(key), std::move(cancel));
    };
}};
