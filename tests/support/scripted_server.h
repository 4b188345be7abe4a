#pragma once
#include <QHash>
#include <QPointer>
#include <QTcpServer>
#include <QTcpSocket>

#include <functional>
#include <memory>

// A web server on a free port that answers as a test says, and remembers what it was sent.
//
//     ScriptedServer server;
//     server.answer = [](const auto &request) { return ScriptedServer::Reply{.status = 503}; };
//     … server.address() … QCOMPARE(server.requests.size(), 4);
class ScriptedServer : public QTcpServer
{
public:
    struct Request
    {
        QByteArray method;
        QByteArray target;
        QHash<QByteArray, QByteArray> headers; // names in lower case
        QByteArray body;
        QPointer<QTcpSocket> connection; // to answer by hand
    };
    struct Reply
    {
        enum Manner { Answer, Hang, Close }; // Hang: leave the request unanswered; Close: hang up on it
        int status = 200;
        QByteArray body;
        QList<std::pair<QByteArray, QByteArray>> headers;
        Manner manner = Answer;
    };

    ScriptedServer()
    {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            while (QTcpSocket *connection = nextPendingConnection()) {
                const auto received = std::make_shared<QByteArray>();
                if (!isReading)
                    connection->setReadBufferSize(1);
                connect(connection, &QTcpSocket::readyRead, this, [this, connection, received] {
                    if (!isReading)
                        return;
                    received->append(connection->readAll());
                    while (takeRequest(*received, connection)) {
                    }
                });
                connect(connection, &QTcpSocket::disconnected, connection, &QObject::deleteLater);
            }
        });
    }

    QByteArray address() const { return "http://127.0.0.1:" + QByteArray::number(serverPort()); }
    int count(const QByteArray &target) const
    {
        return int(std::count_if(requests.begin(), requests.end(),
                                 [&](const Request &request) { return request.target == target; }));
    }
    static void send(const Request &to, const Reply &reply)
    {
        if (!to.connection)
            return;
        QByteArray head = "HTTP/1.1 " + QByteArray::number(reply.status) + " Scripted\r\n";
        for (const auto &[name, value] : reply.headers)
            head += name + ": " + value + "\r\n";
        to.connection->write(head + "Content-Length: " + QByteArray::number(reply.body.size()) + "\r\n\r\n" +
                             reply.body);
    }

    std::function<Reply(const Request &)> answer = [](const Request &) { return Reply{}; };
    QList<Request> requests;
    bool isReading = true; // set false before a connection, it takes nothing in

private:
    bool takeRequest(QByteArray &received, QTcpSocket *connection)
    {
        const qsizetype headEnd = received.indexOf("\r\n\r\n");
        if (headEnd < 0)
            return false;
        QList<QByteArray> lines = received.left(headEnd).replace("\r\n", "\n").split('\n');
        const QList<QByteArray> first = lines.takeFirst().split(' ');
        Request request{first.value(0), first.value(1), {}, {}, connection};
        for (const QByteArray &line : lines) {
            const qsizetype colon = line.indexOf(':');
            request.headers.insert(line.left(colon).toLower(), line.mid(colon + 1).trimmed());
        }
        const qsizetype length = request.headers.value("content-length").toLongLong();
        if (received.size() < headEnd + 4 + length)
            return false;
        request.body = received.mid(headEnd + 4, length);
        received.remove(0, headEnd + 4 + length);
        requests.append(request);
        const Reply reply = answer(request);
        if (reply.manner == Reply::Answer)
            send(request, reply);
        else if (reply.manner == Reply::Close)
            connection->disconnectFromHost();
        return true;
    }
};
