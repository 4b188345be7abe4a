#include "app/ui/guide/tour/demo_backend.h"

static bool onlyReads(const HttpRequest &request, const QByteArray &path)
{
    const QByteArray method = request.method.toUpper();
    return method == "GET" || (method == "POST" && path == "/v1/dictionary-entries/examples/batch");
}

Task<HttpReply> DemoClient::send(HttpRequest request)
{
    const QByteArray path = request.target.split('?').first();
    if (!onlyReads(request, path))
        throw HttpFailure(HttpFailure::Kind::connectionError,
                          "the tour is read-only: " + (request.method + ' ' + request.target).toStdString());
    const auto body = m_bodies.constFind(path);
    if (body == m_bodies.cend())
        throw HttpFailure(HttpFailure::Kind::badResponse, {}, HttpReply{.status = 404, .body = "{}"});
    co_return HttpReply{.status = 200, .headers = {{"content-type", "application/json"}}, .body = *body};
}
