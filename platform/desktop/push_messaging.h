#pragma once
#include "platform/async/task.h"

#include <QObject>

// The service that delivers messages to this device while the program does not run. Every operation may fail.
class PushMessaging : public QObject
{
    Q_OBJECT
public:
    // To be awaited before anything else; a second call has nothing left to do.
    virtual Task<> start() = 0;
    // Whether the user lets the program show notifications.
    virtual Task<bool> requestPermission() = 0;
    // What the service knows this device by; empty when it gave it no token.
    virtual Task<QString> token() = 0;
    virtual Task<> deleteToken() = 0;

Q_SIGNALS:
    void tokenRefreshed(const QString &token);
};

// None where the system has no such service, as with all that the program runs on.
std::shared_ptr<PushMessaging> createPushMessaging();
