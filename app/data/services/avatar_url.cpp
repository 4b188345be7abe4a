#include "app/data/services/avatar_url.h"

QString resolveAvatarUrl(const QString &avatarUrl, const QString &baseUrl)
{
    if (avatarUrl.isEmpty() || avatarUrl.startsWith(QLatin1String("http://")) ||
        avatarUrl.startsWith(QLatin1String("https://")))
        return avatarUrl;
    return (baseUrl.endsWith(QLatin1Char('/')) ? baseUrl.chopped(1) : baseUrl) + avatarUrl;
}
