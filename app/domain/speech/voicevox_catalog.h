#pragma once
#include "l10n/text_key.h"

#include <QStringList>

#include <array>
#include <optional>

// A voice in the downloadable Japanese pack.
struct VoicevoxCharacter
{
    const char *name; // also part of the keys of the settings page
    int styleId;
    const char16_t *displayName; // the character's own, for credits
    const char *page = nullptr;  // of a character that has one
    TextKey label = {};          // where the name is another in each language

    static const VoicevoxCharacter *byStyleId(std::optional<int> id); // null for any other
};

struct VoicevoxCatalog
{
    std::array<VoicevoxCharacter, 4> characters;
    QString download, disk; // how much is fetched, and how much the files then take
    QStringList credits;
};

// What the pack holds that this build offers.
const VoicevoxCatalog &voicevoxCatalog();
