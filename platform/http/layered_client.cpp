#include "platform/http/layered_client.h"

Task<HttpReply> LayeredClient::send(HttpRequest request)
{
    for (const auto &layer : m_layers)
        request = co_await layer->onRequest(request);

    std::optional<HttpFailure> failure;
    try {
        const HttpReply reply = co_await m_transport->send(request);
        for (const auto &layer : m_layers)
            co_await layer->onReply(request, reply);
        co_return reply;
    } catch (const HttpFailure &thrown) {
        failure.emplace(thrown);
    }
    for (const auto &layer : m_layers) {
        if (const auto reply = co_await layer->onError(request, *failure))
            co_return *reply;
    }
    throw HttpFailure(*failure);
}
