#pragma once
#include <QHostAddress>
#include <QTcpSocket>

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

    DevReply send(const QByteArray &method, const QByteArray &target, const Json &body = nullptr)
    {
        return send(method, target, "application/json",
                    body.is_null() ? QByteArray() : QByteArray::fromStdString(body.dump()));
    }
    DevReply send(const QByteArray &method, const QByteArray &target, const QByteArray &contentType,
                  const QByteArray &body)
    {
        QTcpSocket socket;
        socket.connectToHost(QHostAddress(QHostAddress::LocalHost), m_port);
        if (!socket.waitForConnected(patience))
            throw std::runtime_error("the development server does not answer");
        socket.write(request(method, target, contentType, body));
        QByteArray answer;
        while (socket.waitForReadyRead(patience))
            answer += socket.readAll();
        return read(answer + socket.readAll());
    }

private:
    static constexpr int patience = 30000;

    QByteArray request(const QByteArray &method, const QByteArray &target, const QByteArray &contentType,
                       const QByteArray &body) const
    {
        QByteArray text = method + ' ' + target + " HTTP/1.1\r\nHost: 127.0.0.1\r\nConnection: close\r\n";
        for (const auto &[name, value] : m_cookies)
            text += (&name == &m_cookies.begin()->first ? "Cookie: " : "; ") + name + '=' + value;
        text += m_cookies.empty() ? "" : "\r\n";
        if (!body.isEmpty())
            text += "Content-Type: " + contentType + "\r\n";
        return text + "Content-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" + body;
    }

    DevReply read(const QByteArray &answer)
    {
        const qsizetype end = answer.indexOf("\r\n\r\n");
        if (end < 0)
            return {};
        for (const QByteArray &line : answer.left(end).split('\n')) {
            if (!line.startsWith("Set-Cookie: "))
                continue;
            const QByteArray pair = line.sliced(12).split(';').first();
            m_cookies[pair.left(pair.indexOf('='))] = pair.sliced(pair.indexOf('=') + 1).trimmed();
        }
        const QByteArray body = answer.sliced(end + 4);
        return {answer.split(' ').value(1).toInt(), Json::parse(body.begin(), body.end(), nullptr, false),
                body};
    }

    quint16 m_port;
    std::map<QByteArray, QByteArray> m_cookies;
};
