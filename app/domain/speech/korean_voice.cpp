#include "app/domain/speech/korean_voice.h"

#include <QRegularExpression>

const QList<KoreanVoice> &KoreanVoice::all()
{
    static const QList<KoreanVoice> voices{{u"F1"_s, "settings.koreanVoiceSeoyeon"},
                                           {u"F2"_s, "settings.koreanVoiceHarin"},
                                           {u"M1"_s, "settings.koreanVoiceJihun"},
                                           {u"M2"_s, "settings.koreanVoiceDoyun"}};
    return voices;
}

const KoreanVoice *KoreanVoice::byId(QStringView id)
{
    const auto found = std::ranges::find(all(), id, &KoreanVoice::id);
    return found == all().end() ? nullptr : &*found;
}

bool KoreanVoice::isInPack(const QString &id)
{
    static const QRegularExpression ids(u"^[FM][1-5]\\z"_s);
    return ids.match(id).hasMatch();
}
