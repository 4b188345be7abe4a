#include "app/ui/settings/voices/voices.h"

#include "app/domain/speech/korean_voice.h"
#include "app/domain/speech/voicevox_catalog.h"
#include "l10n/texts.h"

QVariantList Voices::characters()
{
    QVariantList characters;
    for (const VoicevoxCharacter &character : voicevoxCatalog().characters)
        characters << QVariantMap{{u"name"_s, QString::fromLatin1(character.name)},
                                  {u"styleId"_s, character.styleId},
                                  {u"displayName"_s, QString::fromUtf16(character.displayName)},
                                  {u"page"_s, QString::fromLatin1(character.page)}};
    return characters;
}

QStringList Voices::korean()
{
    QStringList ids;
    for (const KoreanVoice &voice : KoreanVoice::all())
        ids << voice.id;
    return ids;
}

QVariantMap Voices::sizes()
{
    return {{u"download"_s, voicevoxCatalog().download}, {u"disk"_s, voicevoxCatalog().disk}};
}

QStringList Voices::credits() { return voicevoxCatalog().credits; }

QString Voices::characterName(const QVariant &styleId, const QString &language)
{
    const auto *character = styleId.isNull() ? nullptr : VoicevoxCharacter::byStyleId(styleId.toInt());
    const TextKey label = character ? character->label : TextKey("settings.voiceOs");
    return label.isEmpty() ? QString::fromUtf16(character->displayName)
                           : textIn(AppLocaleUtils::parse(language), label);
}

TextKey Voices::koreanLabel(const QVariant &id)
{
    if (id.isNull())
        return "settings.voiceOs";
    if (const auto *voice = KoreanVoice::byId(id.toString()))
        return voice->label;
    return id.toString().startsWith(u'F') ? TextKey("settings.koreanVoiceFemale") : TextKey("settings.koreanVoiceMale");
}
