#pragma once
#include "tests/support/dev_client.h"

#include <QCoreApplication>
#include <QProcess>
#include <QString>

// The development server in a process of its own, on a free port. It is ready when the constructor returns
// and ends with this object. Paths are written as its routes are: "/v1/words/{id}", or "*" for any.
class DevServer
{
public:
    using Json = nlohmann::ordered_json;

    // Without a folder it forgets everything at the end.
    explicit DevServer(const QString &dataFolder = {})
    {
        QStringList arguments{QStringLiteral("--port"), QStringLiteral("0"),
                              QStringLiteral("--test-controls"), QStringLiteral("--attached")};
        arguments += dataFolder.isEmpty() ? QStringList{QStringLiteral("--memory")}
                                          : QStringList{QStringLiteral("--data"), dataFolder};
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(QCoreApplication::applicationDirPath() +
                            QStringLiteral("/../backend/tamiro-devserver"),
                        arguments);
        while (!m_process.canReadLine()) {
            if (!m_process.waitForReadyRead(60000))
                throw std::runtime_error("the development server did not start");
        }
        const QByteArray line = m_process.readLine().trimmed();
        m_port = line.sliced(line.lastIndexOf(':') + 1).toUShort();
        m_control = DevClient(m_port);
    }
    ~DevServer() { kill(); }

    quint16 port() const { return m_port; }
    QString url() const { return QStringLiteral("http://127.0.0.1:%1").arg(m_port); }
    void kill() // as when the machine loses its network
    {
        m_process.kill();
        m_process.waitForFinished();
    }

    // A caller that is signed in as this user, who is made on the spot when there is none.
    DevClient signedIn(const std::string &email)
    {
        DevClient client(m_port);
        client.post("/test/sign-in", {{"email", email}});
        return client;
    }

    // What happens to the next `count` requests. `method` empty means any.
    void fail(const std::string &path, int status, int count = 1, const Json &body = Json::object(),
              const std::string &method = {})
    {
        interfere({{"kind", "fail"},
                   {"path", path},
                   {"status", status},
                   {"count", count},
                   {"body", body},
                   {"method", method}});
    }
    // The connection is cut before anything happens.
    void close(const std::string &path, int count = 1, const std::string &method = {})
    {
        interfere({{"kind", "close"}, {"path", path}, {"count", count}, {"method", method}});
    }
    // The request is carried out, but its caller never hears of it.
    void dropReply(const std::string &path, int count = 1, const std::string &method = {})
    {
        interfere({{"kind", "drop-reply"}, {"path", path}, {"count", count}, {"method", method}});
    }
    void hold(const std::string &path, int count = 1, const std::string &method = {}) // until `release`
    {
        interfere({{"kind", "hold"}, {"path", path}, {"count", count}, {"method", method}});
    }
    void delay(const std::string &path, int milliseconds, int count = 1, const std::string &method = {})
    {
        interfere({{"kind", "delay"},
                   {"path", path},
                   {"milliseconds", milliseconds},
                   {"count", count},
                   {"method", method}});
    }
    void release() { m_control.post("/test/release"); }

    void expireSessions() { m_control.post("/test/expire-sessions"); }
    void endSessions()
    {
        m_control.post("/test/expire-sessions", {{"refresh", true}});
    } // they cannot be renewed
    void setClock(const std::string &now)
    {
        m_control.post("/test/clock", {{"now", now}});
    } // "2026-01-31T09:00:00Z"

    // Every request since the start or `forget`, oldest first: method, target, path, headers (names in small
    // letters) and body. With a path, those to exactly this path.
    std::vector<Json> received(const std::string &path = {})
    {
        std::vector<Json> requests;
        const Json reply = m_control.get("/test/received").json;
        for (const Json &request : reply.at("requests")) {
            if (path.empty() || request.at("path") == path)
                requests.push_back(request);
        }
        return requests;
    }
    void forget()
    {
        m_control.post("/test/forget");
    } // requests seen and interferences left; releases held replies

private:
    void interfere(const Json &what)
    {
        if (m_control.post("/test/interfere", what).status != 204)
            throw std::runtime_error("the development server refused " + what.dump());
    }

    QProcess m_process;
    quint16 m_port = 0;
    DevClient m_control{0};
};
