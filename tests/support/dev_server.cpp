#include "tests/support/dev_server.h"

#include <QCoreApplication>
#include <QDir>

using Json = DevServer::Json;

QString DevServer::program()
{
    const auto program = u"backend/tamiro-devserver"_s;
    QDir build(QCoreApplication::applicationDirPath());
    while (!build.exists(program) && build.cdUp()) {
    }
    return build.filePath(program);
}

DevServer::DevServer(const QString &dataFolder)
{
    QStringList arguments{u"--port"_s, u"0"_s, u"--test-controls"_s, u"--attached"_s};
    arguments += dataFolder.isEmpty() ? QStringList{u"--memory"_s} : QStringList{u"--data"_s, dataFolder};
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_process.start(program(), arguments);
    while (!m_process.canReadLine()) {
        if (!m_process.waitForReadyRead(60000))
            throw std::runtime_error("the development server did not start");
    }
    const QByteArray line = m_process.readLine().trimmed();
    m_port = line.sliced(line.lastIndexOf(':') + 1).toUShort();
    m_control = DevClient(m_port);
}

void DevServer::kill()
{
    m_process.kill();
    m_process.waitForFinished();
}

DevClient DevServer::signedIn(const std::string &email)
{
    DevClient client(m_port);
    client.post("/test/sign-in", {{"email", email}});
    return client;
}

void DevServer::signUp(const std::string &email, int jlptLevel)
{
    DevClient(m_port).post("/v1/auth/signup", {{"email", email},
                                               {"password", "tamiro123"},
                                               {"jlptLevel", jlptLevel},
                                               {"privacyAgreed", true},
                                               {"termsAgreed", true}});
    openLastMail();
}

void DevServer::openLastMail()
{
    DevClient reader(m_port);
    const std::string link = reader.get("/test/mails").json.at("mails").back().at("link");
    if (reader.get(QByteArray::fromStdString(link.substr(link.find("/v1/")))).status != 200)
        throw std::runtime_error("the link in the mail does nothing");
}

void DevServer::fail(const std::string &path, int status, int count, const Json &body, const std::string &method)
{
    interfere(
        {{"kind", "fail"}, {"path", path}, {"status", status}, {"count", count}, {"body", body}, {"method", method}});
}

void DevServer::close(const std::string &path, int count, const std::string &method)
{
    interfere({{"kind", "close"}, {"path", path}, {"count", count}, {"method", method}});
}

void DevServer::dropReply(const std::string &path, int count, const std::string &method)
{
    interfere({{"kind", "drop-reply"}, {"path", path}, {"count", count}, {"method", method}});
}

void DevServer::hold(const std::string &path, int count, const std::string &method)
{
    interfere({{"kind", "hold"}, {"path", path}, {"count", count}, {"method", method}});
}

void DevServer::delay(const std::string &path, int milliseconds, int count, const std::string &method)
{
    interfere(
        {{"kind", "delay"}, {"path", path}, {"milliseconds", milliseconds}, {"count", count}, {"method", method}});
}

void DevServer::reply(const PlannedReply &planned)
{
    Json plan{{"path", planned.path},       {"status", planned.status},           {"contentType", planned.contentType},
              {"headers", planned.headers}, {"body", planned.body.toStdString()}, {"splits", planned.splits},
              {"pause", planned.pause}};
    if (planned.stopsAt) {
        plan["stopsAt"] = *planned.stopsAt;
        plan["then"] = planned.breaksOff ? "break-off" : "hold";
    }
    if (m_control.post("/test/reply", plan).status != 204)
        throw std::runtime_error("the development server refused a planned reply");
}

int DevServer::waitingCallers() { return m_control.get("/test/waiting").json.at("callers"); }

void DevServer::endSessions() { m_control.post("/test/expire-sessions", {{"refresh", true}}); }

void DevServer::setClock(const std::string &now) { m_control.post("/test/clock", {{"now", now}}); }

std::vector<Json> DevServer::received(const std::string &path)
{
    std::vector<Json> requests;
    const Json reply = m_control.get("/test/received").json;
    for (const Json &request : reply.at("requests")) {
        if (path.empty() || request.at("path") == path)
            requests.push_back(request);
    }
    return requests;
}

void DevServer::forget() { m_control.post("/test/forget"); }

void DevServer::interfere(const Json &what)
{
    if (m_control.post("/test/interfere", what).status != 204)
        throw std::runtime_error("the development server refused " + what.dump());
}
