#include "app/domain/words/word_list.h"

#include <algorithm>

QString nameOf(WordScope scope)
{
    switch (scope) {
    case WordScope::all:
        return u"all"_s;
    case WordScope::active:
        return u"active"_s;
    case WordScope::mastered:
        return u"mastered"_s;
    }
    Q_UNREACHABLE();
}

QString nameOf(WordSort sort) { return sort == WordSort::newest ? u"newest"_s : u"alphabetical"_s; }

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
