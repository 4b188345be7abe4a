#pragma once
#include <QString>

// What the guard knows of the person in front of the screen.
struct Visitor
{
    enum class Session { Unknown, SignedOut, SignedIn };
    Session session = Session::Unknown;
    bool consentRequired = false;
    bool welcomeSeen = true;
};

// A location asked for before it may be shown, to be opened later.
struct PendingLocation
{
    QString location;
};

// The location to show in place of `location` (a path without its query), or nothing to let it be shown.
QString authGuard(const Visitor &visitor, const QString &location, PendingLocation &pending);

// The pairing page of the browser extension: exactly "/settings/extension-connect/" and a UUID.
bool isExtensionConnectLocation(const QString &location);
