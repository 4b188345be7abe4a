#include "platform/recognition/large_kana.h"

static QChar large(QChar kana)
{
    static const QString small = u"ぁぃぅぇぉっゃゅょァィゥェォッャュョ"_s,
                         large = u"あいうえおつやゆよアイウエオツヤユヨ"_s;
    const qsizetype place = small.indexOf(kana);
    return place < 0 ? kana : large[place];
}

QString withLargeKana(QString text)
{
    if (text.isEmpty())
        return text;
    for (QChar &letter : text) {
        if (u"ぁぃぅぇぉ"_s.contains(letter))
            letter = large(letter);
    }
    text.front() = large(text.front());
    if (u"っッ"_s.contains(text.back()))
        text.back() = large(text.back());
    return text;
}
