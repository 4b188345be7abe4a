#pragma once
#include <QString>

#include <array>
#include <optional>

// Enumerations that are stored and compared by the names of their members. Each gives them in its own order:
//     template <> inline constexpr std::array storedNames<ChatRole>{"user", "assistant", "tool", "system"};
template <typename E>
inline constexpr std::array<const char *, 0> storedNames{};

template <typename E>
concept StoredByName = !storedNames<E>.empty();

template <StoredByName E>
QString nameOf(E value)
{
    return QString::fromLatin1(storedNames<E>[std::size_t(value)]);
}

// None for any other text; the case of letters counts.
template <StoredByName E>
std::optional<E> fromName(QStringView name)
{
    for (std::size_t i = 0; i < storedNames<E>.size(); ++i) {
        if (name == QLatin1String(storedNames<E>[i]))
            return E(i);
    }
    return {};
}
