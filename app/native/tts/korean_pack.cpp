#include "app/native/tts/korean_pack.h"

#include "app/data/local/stores.h"
#include "app/native/tts/supertonic_assets.h"
#include "app/native/tts/voicevox_pack.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

static const auto key = u"settings_korean_voice"_s;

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

static bool isInPack(const QString &id)
{
    static const QRegularExpression ids(u"^[FM][1-5]\\z"_s);
    return ids.match(id).hasMatch();
}

constinit const NotifierProvider<KoreanVoiceController> koreanVoiceProvider{};

std::optional<QString> KoreanVoiceController::build()
{
    const auto stored = ref.watch(preferenceStoreProvider)->read<QString>(key);
    return stored && isInPack(*stored) ? stored : std::nullopt;
}

Task<> KoreanVoiceController::setVoice(std::optional<QString> id)
{
    const auto store = ref.read(preferenceStoreProvider);
    if (id)
        co_await store->write(key, *id);
    else
        co_await store->remove(key);
    setState(id);
}

constinit const Provider<std::shared_ptr<VoicePackAssets>> supertonicAssetsProvider{
    [](Ref ref) -> std::shared_ptr<VoicePackAssets> {
        const auto assets = std::make_shared<SupertonicAssets>(ref.watch(localDataFolderProvider), koreanVoiceFiles(),
                                                               ref.watch(assetDownloadsProvider));
        ref.onDispose([assets] { assets->stop(); });
        return assets;
    }};

constinit const NotifierProvider<KoreanPackNotifier> koreanPackProvider{};

std::shared_ptr<VoicePackAssets> KoreanPackNotifier::assets() { return ref.read(supertonicAssetsProvider); }

Task<> KoreanPackNotifier::chooseVoice()
{
    return ref.notifier(koreanVoiceProvider).setVoice(ref.read(koreanVoiceProvider).value_or(u"F1"_s));
}

Task<> KoreanPackNotifier::forgetVoice() { return ref.notifier(koreanVoiceProvider).setVoice({}); }

std::shared_ptr<VoiceEngine> KoreanPackNotifier::engine() { return ref.read(supertonicEngineProvider); }

constinit const Provider<std::shared_ptr<SupertonicEngine>> supertonicEngineProvider{
    [](Ref ref) -> std::shared_ptr<SupertonicEngine> {
        const QString dir = ref.watch(koreanPackProvider, &VoicePackState::readyDir);
        if (dir.isEmpty() || !ref.watch(voicePacksSupportedProvider))
            return nullptr;
        const auto engine = std::make_shared<SupertonicEngine>(dir);
        ref.onDispose([engine] { engine->dispose(); });
        return engine;
    }};
