#include "app/domain/speech/voicevox_catalog.h"

#include <algorithm>

constinit const std::array<VoicevoxCharacter, 4> voicevoxCharacters{{
    {"zundamon", 3, u"ずんだもん", "/product/zundamon", "settings.voiceZundamon"},
    {"shikokuMetan", 2, u"四国めたん", "/product/shikoku_metan/", "settings.voiceShikokuMetan"},
    {"kasukabeTsumugi", 8, u"春日部つむぎ", "/product/kasukabe_tsumugi/", "settings.voiceKasukabeTsumugi"},
    {"amehareHau", 10, u"雨晴はう", "/product/amehare_hau/", "settings.voiceAmehareHau"},
}};

const VoicevoxCharacter *VoicevoxCharacter::byStyleId(std::optional<int> id)
{
    const auto found = std::ranges::find(voicevoxCharacters, id, &VoicevoxCharacter::styleId);
    return found == voicevoxCharacters.end() ? nullptr : &*found;
}
