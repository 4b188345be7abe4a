#include "app/domain/words/word_list.h"

#include <algorithm>

QString nameOf(WordScope scope)
{
    switch (scope) {
    case WordScope::all:
        return QStringLiteral("all");
    case WordScope::active:
        return QStringLiteral("active");
    case WordScope::mastered:
        return QStringLiteral("mastered");
    }
    Q_UNREACHABLE();
}

QString nameOf(WordSort sort)
{
    return sort == WordSort::newest ? QStringLiteral("newest") : QStringLiteral("alphabetical");
}

WordScope wordScopeNamed(const QString &name)
{
    for (const WordScope scope : {WordScope::active, WordScope::mastered}) {
        if (name == nameOf(scope))
            return scope;
    }
    return WordScope::all;
}

WordSort wordSortNamed(const QString &name)
{
    return name == nameOf(WordSort::alphabetical) ? WordSort::alphabetical : WordSort::newest;
}

std::optional<int> parseJlpt(const QList<QString> &tags)
{
    const QString tag = tags.value(0);
    const auto digit = std::ranges::find_if(tag, [](QChar c) { return c >= u'0' && c <= u'9'; });
    return digit == tag.cend() ? std::nullopt : std::optional(digit->digitValue());
}
