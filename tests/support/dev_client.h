#pragma once
#include <QByteArray>

#include <map>
#include <nlohmann/json.hpp>
#include <stdexcept>

struct DevReply
{
    int status = 0; // 0: the connection was closed without a reply
    nlohmann::ordered_json json;
    QByteArray body;
};

// A plain caller of the development server, with cookies of its own. It waits for each reply.
class DevClient
{
public:
    using Json = nlohmann::ordered_json;
    explicit DevClient(quint16 port) : m_port(port) {}

    DevReply get(const QByteArray &target) { return send("GET", target); }
    DevReply post(const QByteArray &target, const Json &body = nullptr) { return send("POST", target, body); }
    DevReply patch(const QByteArray &target, const Json &body) { return send("PATCH", target, body); }
    DevReply put(const QByteArray &target, const Json &body) { return send("PUT", target, body); }
    DevReply remove(const QByteArray &target) { return send("DELETE", target); }

    std::map<QByteArray, QByteArray> headers; // of every request

    QByteArray cookies() const; // "name=value; name=value"

    DevReply send(const QByteArray &method, const QByteArray &target, const Json &body = nullptr);
    DevReply send(const QByteArray &method, const QByteArray &target, const QByteArray &contentType,
                  const QByteArray &body);

private:
    QByteArray request(const QByteArray &method, const QByteArray &target, const QByteArray &contentType,
                       const QByteArray &body) const;

    DevReply read(const QByteArray &answer);

    quint16 m_port;
    std::map<QByteArray, QByteArray> m_cookies;
};
