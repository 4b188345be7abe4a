#pragma once
#include <QString>

// The address of a user's picture: the backend gives a full one, a path of its own, or nothing.
QString resolveAvatarUrl(const QString &avatarUrl, const QString &baseUrl);
