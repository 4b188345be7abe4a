#include "app/domain/speech/tts_voice.h"

#include <algorithm>
#include <tuple>

QJsonObject TtsVoice::toJson() const
{
    QJsonObject stored{{u"name"_s, name}, {u"locale"_s, locale}};
    if (!identifier.isEmpty())
        stored[u"identifier"_s] = identifier;
    return stored;
}

std::optional<TtsVoice> TtsVoice::fromJson(const QJsonValue &stored)
{
    const QJsonValue name = stored[u"name"_s];
    const QJsonValue locale = stored[u"locale"_s];
    if (name.toString().isEmpty() || !locale.isString())
        return {};
    return TtsVoice{name.toString(), locale.toString(), stored[u"identifier"_s].toString()};
}

static QStringList partsOf(QString tag) { return tag.replace(u'_', u'-').toLower().split(u'-'); }

static bool speaks(const TtsVoice &voice, const QStringList &language)
{
    const QStringList own = partsOf(voice.locale);
    return own.first() == language.first() && (language.size() < 2 || own.value(1) == language[1]);
}

QList<TtsVoice> selectableVoices(QList<TtsVoice> voices, const QString &language)
{
    const QStringList wanted = partsOf(language);
    voices.removeIf([&wanted](const TtsVoice &voice) {
        const bool toy =
            voice.identifier.contains(u".eloquence."_s) || voice.identifier.contains(u"speech.synthesis.voice"_s);
        return !voice.installed || toy || !speaks(voice, wanted);
    });
    std::ranges::sort(voices, {}, [](const TtsVoice &voice) {
        return std::tuple(-int(voice.quality), voice.name, voice.locale, voice.identifier);
    });
    return voices;
}
