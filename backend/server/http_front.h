#pragma once
#include <QByteArray>
#include <QList>
#include <QObject>
#include <QPointer>
#include <QTcpServer>

#include <functional>
#include <utility>

class QTcpSocket;

struct HttpMessage
{
    QByteArray method;
    QByteArray target; // as it came: "/v1/words?limit=20"
    QList<std::pair<QByteArray, QByteArray>> headers;
    QByteArray body;

    std::string path() const { return target.split('?').first().toStdString(); }
    QByteArray header(const QByteArray &name) const; // whatever the case of its letters
};

struct HttpAnswer
{
    int status = 200;
    QByteArray contentType = "application/json";
    QByteArray body;
    QList<std::pair<QByteArray, QByteArray>> headers;
    int bytesPerSecond = 0; // as fast as it goes when 0
};

// One request that waits for its answer, now or later. Both calls do nothing once the caller has gone.
class HttpExchange
{
public:
    HttpExchange(QTcpSocket *socket, HttpMessage message);
    const HttpMessage &message() const { return m_message; }
    void answer(const HttpAnswer &answer) const;
    void closeWithoutAnswer() const;
    // An answer in pieces, whenever they are ready: `head` without its body, the pieces, the end. Closing the
    // connection in place of the end breaks it off.
    void begin(const HttpAnswer &head) const;
    void send(const QByteArray &piece) const;
    void end() const;
    bool callerHasGone() const;

private:
    void finish() const;

    QPointer<QTcpSocket> m_socket;
    HttpMessage m_message;
};

// HTTP/1.1 on the loopback address. We wrote it because tests must be able to keep an answer back and to cut
// a connection in place of an answer, which Qt's HTTP server (6.4) does not allow.
class HttpFront : public QObject
{
    Q_OBJECT
public:
    explicit HttpFront(std::function<void(HttpExchange)> handle) : m_handle(std::move(handle)) {}
    bool listen(quint16 port); // 0 takes a free one
    quint16 port() const { return m_server.serverPort(); }
    QString problem() const { return m_server.errorString(); }
    int waitingCallers() const; // whose answer hasn't begun, or not ended

private:
    void welcome(QTcpSocket *socket);
    void read(QTcpSocket *socket);

    std::function<void(HttpExchange)> m_handle;
    QTcpServer m_server;
};
