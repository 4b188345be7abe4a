#include "app/domain/writing/ink.h"

#include <algorithm>

// The second letter of a pair stands for both.
static constexpr char16_t lookAlikes[][2]{
    {u'ロ', u'口'}, {u'ニ', u'二'}, {u'ハ', u'八'}, {u'カ', u'力'}, {u'タ', u'夕'}, {u'エ', u'工'}, {u'ト', u'卜'},
    {u'チ', u'千'}, {u'オ', u'才'}, {u'ー', u'一'}, {u'ヘ', u'へ'}, {u'ベ', u'べ'}, {u'ペ', u'ぺ'}, {u'リ', u'り'}};

static QString asItLooks(const QString &text)
{
    QString looks = text.trimmed();
    for (QChar &letter : looks) {
        const auto pair = std::ranges::find(lookAlikes, letter, [](const auto &pair) { return QChar(pair[0]); });
        if (pair != std::end(lookAlikes))
            letter = (*pair)[1];
    }
    return looks;
}

bool gradesAsCorrect(const QString &answer, const QStringList &candidates)
{
    return !candidates.isEmpty() && asItLooks(candidates.first()) == asItLooks(answer);
}
