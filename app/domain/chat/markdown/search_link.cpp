#include "app/domain/chat/markdown/search_link.h"

#include "app/config/web_addresses.h"
#include "app/domain/chat/plain_text.h"

#include <QUrlQuery>

static constexpr int maxQueryLength = 80;

QUrl SearchLink::address() const
{
    QUrlQuery parameters;
    parameters.addQueryItem(u"q"_s, QString::fromLatin1(QUrl::toPercentEncoding(query)));
    if (forImages)
        parameters.addQueryItem(u"tbm"_s, u"isch"_s);
    QUrl url;
    url.setScheme(u"https"_s);
    url.setHost(WebAddresses::searchEngine);
    url.setPath(u"/search"_s);
    url.setQuery(parameters);
    return url;
}

std::optional<SearchLink> searchLinkIn(const QString &link)
{
    const QUrl url(link, QUrl::StrictMode);
    if (!url.isValid() || url.scheme() != "https"_L1 || url.host(QUrl::FullyEncoded) != WebAddresses::searchEngine ||
        url.port(443) != 443 || !url.userInfo().isEmpty() || url.path(QUrl::FullyEncoded) != "/search"_L1 ||
        url.hasFragment())
        return {};
    QString encoded = url.query(QUrl::FullyEncoded);
    QUrlQuery parameters(encoded.replace(u'+', u"%20"_s)); // as forms write a space
    const QStringList queries = parameters.allQueryItemValues(u"q"_s, QUrl::FullyDecoded);
    const QStringList kinds = parameters.allQueryItemValues(u"tbm"_s, QUrl::FullyDecoded);
    parameters.removeAllQueryItems(u"q"_s);
    parameters.removeAllQueryItems(u"tbm"_s);
    if (queries.size() != 1 || !parameters.isEmpty() || !(kinds.isEmpty() || kinds == QStringList{u"isch"_s}))
        return {};
    // What isn't UTF-8 comes as a replacement character.
    if (queries[0].toUcs4().size() > maxQueryLength || queries[0].contains(QChar::ReplacementCharacter))
        return {};
    const auto query = searchQuery(queries[0], maxQueryLength);
    return query ? std::optional(SearchLink{*query, !kinds.isEmpty()}) : std::nullopt;
}
