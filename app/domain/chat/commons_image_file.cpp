#include "app/domain/chat/commons_image_file.h"

#include "app/config/web_addresses.h"
#include "app/domain/chat/plain_text.h"

#include <QRegularExpression>
#include <QUrlQuery>

static const QString filePrefix = u"File:"_s;

// In its encoded form: another spelling of the name would be another host to the network.
static QString hostOf(const QUrl &uri) { return uri.host(QUrl::FullyEncoded); }

static bool isPlainHttps(const QUrl &uri)
{
    return uri.isValid() && uri.scheme() == "https"_L1 && uri.userInfo().isEmpty() && uri.port(443) == 443 &&
           !uri.hasFragment();
}

bool isCommonsMediaHost(const QUrl &uri)
{
    return hostOf(uri) == WebAddresses::commonsUploads || hostOf(uri) == WebAddresses::commonsThumbnails;
}

std::optional<CommonsImageFile> CommonsImageFile::titled(QString name)
{
    static const QRegularExpression picture(u"\\A[^/\\\\|#?<>]+\\.(?:jpe?g|png|webp)\\z"_s,
                                            QRegularExpression::CaseInsensitiveOption);
    name.replace(u' ', u'_');
    if (name.size() >= 256 || hasControlCharacters(name) || !picture.match(name).hasMatch())
        return {};
    return CommonsImageFile{name};
}

std::optional<CommonsImageFile> CommonsImageFile::fromUri(const QUrl &uri)
{
    if (!isPlainHttps(uri) || uri.hasQuery())
        return {};
    QStringList parts; // decoded one by one: a "/" within a name parts nothing
    for (const QString &part : uri.path(QUrl::FullyEncoded).mid(1).split(u'/'))
        parts << QUrl::fromPercentEncoding(part.toUtf8());
    if (hostOf(uri) == WebAddresses::commons) {
        const bool isPage = parts.size() == 2 && parts[0] == "wiki"_L1 && parts[1].startsWith(filePrefix);
        return isPage ? titled(parts[1].mid(filePrefix.size())) : std::nullopt;
    }
    if (!isCommonsMediaHost(uri) || parts.mid(0, 2) != QStringList{u"wikipedia"_s, u"commons"_s})
        return {};
    if (parts.size() == 5)
        return titled(parts[4]);
    return parts.size() == 7 && parts[2] == "thumb"_L1 ? titled(parts[5]) : std::nullopt;
}

QUrl CommonsImageFile::page() const
{
    QUrl page;
    page.setScheme(u"https"_s);
    page.setHost(WebAddresses::commons);
    page.setPath(u"/wiki/"_s + filePrefix + title, QUrl::DecodedMode);
    return page;
}

std::optional<QString> commonsImageQuery(const QString &text) { return searchQuery(text, 80); }

std::optional<QString> commonsImageQueryFromUri(const QUrl &uri)
{
    if (!isPlainHttps(uri) || hostOf(uri) != WebAddresses::commons || uri.path() != "/wiki/Special:MediaSearch"_L1)
        return {};
    QString encoded = uri.query(QUrl::FullyEncoded);
    const QUrlQuery query(encoded.replace(u'+', u"%20"_s)); // as forms write a space
    const QStringList searches = query.allQueryItemValues(u"search"_s, QUrl::FullyDecoded);
    if (query.allQueryItemValues(u"type"_s) != QStringList{u"image"_s} || searches.size() != 1)
        return {};
    return commonsImageQuery(searches[0]);
}
