#include "app/domain/chat/chat_refs.h"

QString shortenId(const QString &id) { return id.left(8); }

QString ChatRefTable::ref(const QString &id, std::optional<QString> dictionaryEntryId)
{
    const QString ref = shortenId(id);
    const auto known = m_entries.constFind(ref);
    if (known == m_entries.cend())
        m_entries.insert(ref, {id, std::move(dictionaryEntryId)});
    else if (known->id != id)
        m_ambiguous.insert(ref);
    return ref;
}

std::optional<ChatRefTable::RefEntry> ChatRefTable::resolve(const QString &ref) const
{
    const auto known = m_entries.constFind(ref);
    if (known == m_entries.cend() || m_ambiguous.contains(ref))
        return {};
    return *known;
}
