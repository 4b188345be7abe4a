#pragma once
#include "l10n/text_keys.h"

#include <QObject>
#include <qqmlintegration.h>

#include <algorithm>
#include <iterator>
#include <string>

namespace detail {
template <typename Unit>
constexpr short textIndex(const Unit *key, const Unit *end)
{
    std::uint64_t hash = 0xcbf29ce484222325u;
    for (; key != end; ++key)
        hash = (hash ^ std::uint64_t(*key)) * 0x100000001b3u;
    const auto found = std::lower_bound(std::begin(textKeyHashes), std::end(textKeyHashes), hash);
    return found != std::end(textKeyHashes) && *found == hash ? short(found - std::begin(textKeyHashes)) : -1;
}
} // namespace detail

// Names one interface text. A literal that names none does not compile:
//
//     TextKey title = "common.cancel";
//     TextKey label = saved ? TextKey("common.done") : TextKey("common.save");
//
// States carry keys rather than finished texts, so that a change of language reaches them; QML shows one with
// L10n.t().
class TextKey
{
    Q_GADGET
    Q_PROPERTY(bool empty READ isEmpty)
    QML_VALUE_TYPE(textKey)
public:
    constexpr TextKey() = default;
#ifndef Q_MOC_RUN
    consteval TextKey(const char *key) : m_index(detail::textIndex(key, key + std::char_traits<char>::length(key)))
    {
        if (m_index < 0)
            noTextHasThisKey();
    }
#endif

    // For keys that only QML's own check has seen; empty when there is no such text.
    static TextKey find(QStringView key)
    {
        TextKey found;
        found.m_index = detail::textIndex(key.utf16(), key.utf16() + key.size());
        return found;
    }

    constexpr bool isEmpty() const { return m_index < 0; }
    constexpr int index() const { return m_index; }
    friend constexpr bool operator==(TextKey, TextKey) = default;

private:
    static void noTextHasThisKey() {} // not constexpr: the call is what the compiler points at

    short m_index = -1;
};
