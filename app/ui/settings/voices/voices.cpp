#include "app/ui/settings/voices/voices.h"

#include "app/domain/speech/korean_voice.h"
#include "app/domain/speech/voicevox_catalog.h"

QVariantList Voices::characters()
{
    QVariantList characters;
    for (const VoicevoxCharacter &character : voicevoxCharacters)
        characters << QVariantMap{{u"name"_s, QString::fromLatin1(character.name)},
                                  {u"styleId"_s, character.styleId},
                                  {u"displayName"_s, QString::fromUtf16(character.displayName)},
                                  {u"page"_s, u"https://voicevox.hiroshiba.jp"_s + QLatin1String(character.page)}};
    return characters;
}

QStringList Voices::korean()
{
    QStringList ids;
    for (const KoreanVoice &voice : KoreanVoice::all())
        ids << voice.id;
    return ids;
}

TextKey Voices::characterLabel(const QVariant &styleId)
{
    const auto *character = styleId.isNull() ? nullptr : VoicevoxCharacter::byStyleId(styleId.toInt());
    return character ? character->label : TextKey("settings.voiceOs");
}

TextKey Voices::koreanLabel(const QVariant &id)
{
    if (id.isNull())
        return "settings.voiceOs";
    if (const auto *voice = KoreanVoice::byId(id.toString()))
        return voice->label;
    return id.toString().startsWith(u'F') ? TextKey("settings.koreanVoiceFemale") : TextKey("settings.koreanVoiceMale");
}
