#pragma once
#include "platform/http/http_client.h"

// Answers from prepared replies, in their order, and keeps the requests. The last reply is given again and
// again.
class PreparedClient : public HttpClient
{
public:
    PreparedClient() = default;
    explicit PreparedClient(const QByteArray &body, int status = 200) { answer(body, status); }

    void answer(const QByteArray &body, int status = 200) { m_replies.append({.status = status, .body = body}); }

    QList<HttpRequest> requests;
    // "POST /v1/words {…}" for each request.
    QByteArrayList lines() const
    {
        QByteArrayList lines;
        for (const HttpRequest &request : requests)
            lines << request.method + ' ' + request.target + (request.body.isEmpty() ? "" : " ") + request.body;
        return lines;
    }

    Task<HttpReply> send(HttpRequest request) override
    {
        requests.append(std::move(request));
        if (m_replies.isEmpty())
            throw HttpFailure(HttpFailure::Kind::connectionError, "no reply was prepared");
        const HttpReply reply = m_replies.size() > 1 ? m_replies.takeFirst() : m_replies.first();
        if (reply.status < 200 || reply.status > 299)
            throw HttpFailure(HttpFailure::Kind::badResponse, {}, reply);
        co_return reply;
    }

private:
    QList<HttpReply> m_replies;
};
