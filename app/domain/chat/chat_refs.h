#pragma once
#include <QHash>
#include <QSet>
#include <QString>

#include <optional>

// The first characters of an identifier: enough for a model to name it.
QString shortenId(const QString &id);

// The short references under which a model knows words, wordbooks and quizzes. They stay valid as long as the table.
class ChatRefTable
{
public:
    struct RefEntry
    {
        QString id;
        std::optional<QString> dictionaryEntryId = {};
        bool operator==(const RefEntry &) const = default;
    };

    QString ref(const QString &id, std::optional<QString> dictionaryEntryId = {});
    // None for a reference that is unknown, or that two identifiers share.
    std::optional<RefEntry> resolve(const QString &ref) const;

private:
    QHash<QString, RefEntry> m_entries;
    QSet<QString> m_ambiguous;
};
