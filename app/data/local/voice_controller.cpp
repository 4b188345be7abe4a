#include "app/data/local/voice_controller.h"

#include "app/data/local/stores.h"
#include "app/domain/speech/korean_voice.h"
#include "app/domain/speech/voicevox_catalog.h"

constinit const NotifierProvider<VoiceSelectionController> voiceSelectionProvider{};

static QString keyOf(VoiceSurface surface)
{
    return surface == VoiceSurface::example ? u"settings_voice_example"_s : u"settings_voice_word"_s;
}

VoiceSelection VoiceSelection::withSurface(VoiceSurface surface, std::optional<int> id) const
{
    return surface == VoiceSurface::word ? VoiceSelection{id, example} : VoiceSelection{word, id};
}

VoiceSelection VoiceSelectionController::build()
{
    const auto store = ref.watch(preferenceStoreProvider);
    const auto stored = [&store](VoiceSurface surface) -> std::optional<int> {
        const auto id = store->read<qint64>(keyOf(surface));
        const auto *character = id && qint64(int(*id)) == *id ? VoicevoxCharacter::byStyleId(int(*id)) : nullptr;
        return character ? std::optional(character->styleId) : std::nullopt;
    };
    return {stored(VoiceSurface::word), stored(VoiceSurface::example)};
}

Task<> VoiceSelectionController::setVoice(VoiceSurface surface, std::optional<int> id)
{
    const auto store = ref.read(preferenceStoreProvider);
    if (id)
        co_await store->write(keyOf(surface), qint64(*id));
    else
        co_await store->remove(keyOf(surface));
    setState(state().withSurface(surface, id));
}

Task<> VoiceSelectionController::setAll(std::optional<int> id)
{
    co_await setVoice(VoiceSurface::word, id);
    co_await setVoice(VoiceSurface::example, id);
}

constinit const NotifierProvider<KoreanVoiceController> koreanVoiceProvider{};

static const auto koreanKey = u"settings_korean_voice"_s;

std::optional<QString> KoreanVoiceController::build()
{
    const auto stored = ref.watch(preferenceStoreProvider)->read<QString>(koreanKey);
    return stored && KoreanVoice::isInPack(*stored) ? stored : std::nullopt;
}

Task<> KoreanVoiceController::setVoice(std::optional<QString> id)
{
    const auto store = ref.read(preferenceStoreProvider);
    if (id)
        co_await store->write(koreanKey, *id);
    else
        co_await store->remove(koreanKey);
    setState(id);
}
