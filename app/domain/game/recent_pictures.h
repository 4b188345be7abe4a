#pragma once
#include <QList>

#include <algorithm>
#include <optional>

// What a part of a game has shown in the last few looks, as keys that are the same for the same picture.
template <typename Key>
class RecentPictures
{
public:
    void add(const Key &picture)
    {
        static constexpr qsizetype most = 3;
        m_pictures.append(picture);
        if (m_pictures.size() > most)
            m_pictures.removeFirst();
    }
    std::optional<Key> last() const { return m_pictures.isEmpty() ? std::nullopt : std::optional(m_pictures.last()); }

    // Whether a model may read this one now, which is paid for: a text that is still being written isn't worth it. One
    // that takes turns with what was read already differs from it by a mark, most likely, and has to stand a little
    // longer.
    template <typename IsRead>
    bool hasComeToRest(const Key &picture, IsRead isRead) const
    {
        const auto justBefore = m_pictures.last(std::min<qsizetype>(2, m_pictures.size()));
        const bool takesTurns = !isRead(picture) && std::ranges::any_of(justBefore, isRead);
        return m_pictures.contains(picture) && !takesTurns;
    }

private:
    QList<Key> m_pictures;
};
