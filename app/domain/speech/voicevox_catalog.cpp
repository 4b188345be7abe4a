#include "app/domain/speech/voicevox_catalog.h"

#include "app/config/env.h"

#include <algorithm>

static VoicevoxCatalog released()
{
    VoicevoxCatalog catalog{.characters{
        {{"zundamon", 3, u"ずんだもん", "https://voicevox.hiroshiba.jp/product/zundamon", "settings.voiceZundamon"},
         {"shikokuMetan", 2, u"四国めたん", "https://voicevox.hiroshiba.jp/product/shikoku_metan/",
          "settings.voiceShikokuMetan"},
         {"kasukabeTsumugi", 8, u"春日部つむぎ", "https://voicevox.hiroshiba.jp/product/kasukabe_tsumugi/",
          "settings.voiceKasukabeTsumugi"},
         {"amehareHau", 10, u"雨晴はう", "https://voicevox.hiroshiba.jp/product/amehare_hau/",
          "settings.voiceAmehareHau"}}}};
    catalog.download = u"80MB"_s;
    catalog.disk = u"160MB"_s;
    QStringList names;
    for (const VoicevoxCharacter &character : catalog.characters)
        names << u"VOICEVOX:"_s + QString::fromUtf16(character.displayName);
    catalog.credits = {names.join(u"  ·  "), u"Open JTalk v1.11.1 · VOICEVOX CORE 0.16.4"_s};
    return catalog;
}

// The development server's pack: one voice in four manners.
static VoicevoxCatalog ofDevelopment()
{
    return {
        .characters{{{"zundamon", 3, u"Mei 1"},
                     {"shikokuMetan", 2, u"Mei 2"},
                     {"kasukabeTsumugi", 8, u"Mei 3"},
                     {"amehareHau", 10, u"Mei 4"}}},
        .download = u"0.3MB"_s,
        .disk = u"0.4MB"_s,
        .credits{u"HTS Voice “Mei” © 2009–2013 Nagoya Institute of Technology · CC BY 3.0"_s, u"Open JTalk 1.11"_s}};
}

const VoicevoxCatalog &voicevoxCatalog()
{
    static const VoicevoxCatalog catalog = Env::flavor().name == AppFlavor::local ? ofDevelopment() : released();
    return catalog;
}

const VoicevoxCharacter *VoicevoxCharacter::byStyleId(std::optional<int> id)
{
    const auto &characters = voicevoxCatalog().characters;
    const auto found = std::ranges::find(characters, id, &VoicevoxCharacter::styleId);
    return found == characters.end() ? nullptr : &*found;
}
