#pragma once
#include "platform/http/cookie_jar.h"

// Sends a GET request again, up to three times, when the backend or the road to it failed for the moment.
// Nothing else is repeated: a write must not happen twice.
class TransientRetryInterceptor : public HttpLayer
{
public:
    using Wait = std::function<Task<>(int milliseconds)>;
    TransientRetryInterceptor(std::weak_ptr<HttpClient> client, std::shared_ptr<CookieJar> cookieJar, Wait wait)
        : m_client(std::move(client)), m_cookieJar(std::move(cookieJar)), m_wait(std::move(wait))
    {}
    Task<std::optional<HttpReply>> onError(HttpRequest request, HttpFailure failure) override;

private:
    const std::weak_ptr<HttpClient> m_client; // the one this layer sits in
    const std::shared_ptr<CookieJar> m_cookieJar;
    const Wait m_wait;
};
