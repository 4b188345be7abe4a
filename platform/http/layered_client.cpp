#include "platform/http/layered_client.h"

Task<HttpReply> LayeredClient::send(HttpRequest request)
{
    for (const auto &layer : m_layers)
        request = co_await layer->onRequest(request);

    std::exception_ptr failure;
    try {
        const HttpReply reply = co_await m_transport->send(request);
        for (const auto &layer : m_layers)
            co_await layer->onReply(request, reply);
        co_return reply;
    } catch (const HttpFailure &) {
        failure = std::current_exception();
    }
    for (const auto &layer : m_layers) {
        if (const auto reply = co_await layer->onError(request, *HttpFailure::in(failure)))
            co_return *reply;
    }
    std::rethrow_exception(failure);
}
