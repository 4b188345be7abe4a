#pragma once
#include "l10n/text_key.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/reply.h"

// What a learner is told where the system reads no Japanese, or speaks none.
struct MissingJapanese
{
    Q_GADGET
    Q_PROPERTY(bool canBeAdded MEMBER canBeAdded CONSTANT)
    Q_PROPERTY(TextKey recognition MEMBER recognition CONSTANT)
    Q_PROPERTY(TextKey voice MEMBER voice CONSTANT)
public:
    static MissingJapanese of(bool hasLanguageSettings);

    bool canBeAdded; // in the system's language settings
    TextKey recognition;
    TextKey voice;
    bool operator==(const MissingJapanese &) const = default;
};

// Whether the system has such settings.
extern const Provider<bool> hasLanguageSettingsProvider;

class MissingJapaneseNotifier : public Notifier<MissingJapanese>
{
    Q_OBJECT
public:
    MissingJapanese build() override { return MissingJapanese::of(ref.watch(hasLanguageSettingsProvider)); }

    Q_INVOKABLE Reply openSettings() { return showSettings(); }
    // Ends with `speaking`. Where nothing could be heard it says why, and leads to the settings once.
    Task<> heardOrTold(Task<> speaking);

private:
    Task<> showSettings();
    Task<> offer(TextKey text);

    bool m_hasOfferedVoice = false;
};
extern const NotifierProvider<MissingJapaneseNotifier> missingJapaneseProvider;

// For QML.
PROVIDER_WATCHER(JapaneseSupport, missingJapaneseProvider);
