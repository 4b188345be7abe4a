#pragma once
#include <QUrl>

#include <optional>

// A search that a reply offers: the only kind of link in its text that may be opened.
struct SearchLink
{
    QString query;
    bool forImages = false;

    QUrl address() const;
    bool operator==(const SearchLink &) const = default;
};

// None when the link leads anywhere but to a plain search.
std::optional<SearchLink> searchLinkIn(const QString &link);
