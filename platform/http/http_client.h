#pragma once
#include "platform/async/task.h"

#include <QByteArray>
#include <QByteArrayList>
#include <QList>
#include <QString>

#include <memory>
#include <optional>
#include <stdexcept>
#include <utility>

using HttpHeaders = QList<std::pair<QByteArray, QByteArray>>;

// One part of a multipart/form-data body.
struct HttpFormPart
{
    QByteArray name;
    QByteArray fileName;
    QByteArray contentType;
    QByteArray content;
};

struct HttpRequest
{
    QByteArray method = "GET";
    QByteArray target; // path and query, already percent-encoded: "/v1/words?limit=20"; or a whole address
    HttpHeaders headers;
    QByteArray contentType; // with `body`; empty when the request has none
    QByteArray body;
    QList<HttpFormPart> form; // in place of `body`
};

struct HttpReply
{
    int status = 0;
    HttpHeaders headers;
    QByteArray body;
};

// A request without a usable reply: a status outside 200 to 299 (`badResponse`, with the reply), or none at all.
class HttpFailure : public std::runtime_error
{
public:
    enum class Kind { badResponse, connectionTimeout, sendTimeout, receiveTimeout, connectionError, cancelled, unknown };
    explicit HttpFailure(Kind kind, const std::string &message = {}, std::optional<HttpReply> reply = {})
        : std::runtime_error(message), kind(kind), reply(std::move(reply))
    {
    }
    const Kind kind;
    const std::optional<HttpReply> reply;
};

// Whatever sends a request: the network itself, a layer over another client, or a test's prepared answers.
class HttpClient : public KeptAlive
{
public:
    virtual Task<HttpReply> send(HttpRequest request) = 0;
};
