#pragma once
#include <QList>
#include <QString>

#include <array>
#include <string_view>
#include <type_traits>

// What the backend calls the members of an enumeration, in their order. An enumeration that may meet texts of
// a newer backend ends with the member Unknown, which has no text.
struct EnumTexts
{
    const char *name;
    std::array<std::string_view, 8> texts;
    size_t count;
    bool hasUnknown;
};
template <typename E>
inline constexpr const EnumTexts *enumTexts = nullptr;

template <typename E>
concept WireEnum = std::is_enum_v<E> && enumTexts<E> != nullptr;

// All members but Unknown: the choices to offer.
template <WireEnum E>
QList<E> definedValues()
{
    QList<E> values;
    for (size_t index = 0; index < enumTexts<E>->count; ++index)
        values.append(E(index));
    return values;
}

namespace detail {
std::string_view textOf(const EnumTexts &texts, size_t index);
size_t indexOf(const EnumTexts &texts, std::string_view text);
} // namespace detail

// The text that the backend knows a member by. Unknown has none: a std::logic_error.
template <WireEnum E>
QString wireText(E value)
{
    const auto text = detail::textOf(*enumTexts<E>, size_t(value));
    return QString::fromUtf8(text.data(), qsizetype(text.size()));
}
// The member with this text, else Unknown; without an Unknown, a JsonFormatError.
template <WireEnum E>
E enumFromWire(const QString &text)
{
    return E(detail::indexOf(*enumTexts<E>, text.toStdString()));
}
// For logs: any member can be shown.
template <WireEnum E>
QString shownText(E value)
{
    return size_t(value) < enumTexts<E>->count ? wireText(value)
                                               : QLatin1String(enumTexts<E>->name) + QLatin1String(".$unknown");
}
