#include "app/domain/words/word_list.h"

#include <algorithm>

std::optional<int> parseJlpt(const QList<QString> &tags)
{
    const QString tag = tags.value(0);
    const auto digit = std::ranges::find_if(tag, [](QChar c) { return c >= u'0' && c <= u'9'; });
    return digit == tag.cend() ? std::nullopt : std::optional(digit->digitValue());
}
