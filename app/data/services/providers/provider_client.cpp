#include "app/data/services/providers/provider_client.h"

#include "app/config/env.h"
#include "app/data/services/providers/provider_api.h"
#include "platform/http/network_client.h"

#include <QRandomGenerator>

using namespace std::chrono_literals;
using Kind = HttpFailure::Kind;

constinit const Provider<std::shared_ptr<HttpClient>, AiProvider> providerClientOf{
    [](Ref, const AiProvider &provider) -> std::shared_ptr<HttpClient> {
        return std::make_shared<NetworkClient>(
            HttpOptions{.baseUrl = provider == AiProvider::claude ? Env::claudeUrl() : Env::openAiUrl(),
                        .connectTimeout = 10s,
                        .sendTimeout = 15s,
                        .receiveTimeout = longestProviderSilence});
    }};
constinit const Provider<RetryWait> retryWaitProvider{[](Ref) { return RetryWait(&waitToRetry); }};

namespace {

constexpr qsizetype largestErrorBody = 16 * 1024;

struct Refusal
{
    ProviderError error;
    bool mayBeSentAgain = false;
    std::optional<std::chrono::milliseconds> retryAfter = {};
    bool isLate = false;
};

// A request that the provider may have taken isn't sent again: the user would pay for it twice.
Refusal refusalWithoutReply(Kind kind)
{
    const bool wasTooSlowToSend = kind == Kind::connectionTimeout || kind == Kind::sendTimeout;
    const bool isUnanswered = kind == Kind::receiveTimeout;
    return {.error = isUnanswered ? ProviderError::timeout : ProviderError::network,
            .mayBeSentAgain = wasTooSlowToSend || kind == Kind::connectionError,
            .isLate = wasTooSlowToSend || isUnanswered};
}

Task<Refusal> refusalOf(AiProvider provider, HttpFailure failure)
{
    if (!failure.reply)
        co_return refusalWithoutReply(failure.kind);
    const ReplyStart body = co_await readAtMost(*failure.reply, largestErrorBody);
    co_return Refusal{apiOf(provider).errorOf(failure.status(), body.bytes), true,
                      parseRetryAfter(headerValues(failure.reply->headers, "retry-after").value(0))};
}

// Keeps nothing of a refused request, whose connection would stay open during the wait.
Task<std::variant<HttpReply, Refusal>> attempt(AiProvider provider, std::shared_ptr<HttpClient> client,
                                               HttpRequest request)
{
    std::optional<HttpFailure> refused;
    try {
        co_return co_await client->send(request);
    } catch (const HttpFailure &failure) {
        refused.emplace(failure);
    }
    co_return co_await refusalOf(provider, *refused);
}

Task<> untilCancelled(Task<> task, CancelToken cancel)
{
    const Completer<> over;
    const auto cancelling = cancel.whenCancelled([over] { over.complete(); });
    task.whenDone([over](const Task<> &) { over.complete(); });
    co_await over.task();
}

} // namespace

Task<HttpReply> askProvider(AiProvider provider, std::shared_ptr<HttpClient> client, HttpRequest request,
                            RetryWait wait)
{
    for (int sent = 0;; ++sent) {
        auto outcome = co_await attempt(provider, client, request);
        if (request.cancel.isCancelled())
            throw HttpFailure(Kind::cancelled);
        if (auto *reply = std::get_if<HttpReply>(&outcome))
            co_return std::move(*reply);

        const auto refusal = std::get<Refusal>(outcome);
        const double jitter = 0.8 + 0.4 * QRandomGenerator::global()->generateDouble();
        const auto delay = retryDelay(refusal.error, sent, refusal.retryAfter, jitter);
        if (!wait || !refusal.mayBeSentAgain || !delay)
            throw ProviderFailure(refusal.error, refusal.isLate);
        co_await untilCancelled(wait(*delay), request.cancel);
        if (request.cancel.isCancelled())
            throw HttpFailure(Kind::cancelled);
    }
}

Task<ReplyStart> readAtMost(HttpReply reply, qsizetype most)
{
    ReplyStart start{reply.body.first(std::min(most, reply.body.size()))};
    try {
        while (reply.stream && start.bytes.size() < most) {
            const QByteArray piece = co_await reply.stream->next();
            if (piece.isEmpty())
                break;
            start.bytes.append(piece.constData(), std::min(piece.size(), most - start.bytes.size()));
        }
    } catch (const HttpFailure &failure) {
        start.isIdle = failure.kind == Kind::receiveTimeout;
    }
    co_return start;
}
