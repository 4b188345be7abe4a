#include "app/data/services/transient_retry_interceptor.h"

#include "app/data/services/request_replay.h"

static const QString attemptMark = u"tamiro_retry_attempt"_s;
static constexpr int waits[] = {300, 900, 2700};

static bool isTransient(const HttpFailure &failure)
{
    if (const int status = failure.status())
        return (status >= 502 && status <= 504) || (status >= 520 && status <= 527);
    return failure.kind == HttpFailure::Kind::connectionError || failure.kind == HttpFailure::Kind::connectionLost;
}

Task<std::optional<HttpReply>> TransientRetryInterceptor::onError(HttpRequest request, HttpFailure failure)
{
    const int attempt = request.extras.value(attemptMark).toInt();
    if (request.method.toUpper() != "GET" || attempt >= int(std::size(waits)) || !isTransient(failure) ||
        !m_cookieJar->isOfThisSession(request))
        co_return std::nullopt;

    request.extras.insert(attemptMark, attempt + 1);
    co_await m_wait(waits[attempt]);
    const auto client = m_client.lock();
    if (!client || !m_cookieJar->isOfThisSession(request))
        throw HttpFailure(failure);
    dropStaleCookieHeader(request);
    co_return co_await client->send(request);
}
