#pragma once
#include "app/native/tts/supertonic_engine.h"
#include "app/native/tts/voice_pack.h"
#include "l10n/text_key.h"

// The voices of the pack that have a name; it holds six more.
struct KoreanVoice
{
    QString id;
    TextKey label;

    static const QList<KoreanVoice> &all();
    static const KoreanVoice *byId(QStringView id);
};

// The identifier of the voice that reads Korean; nothing for the system's own.
class KoreanVoiceController : public Notifier<std::optional<QString>>
{
    Q_OBJECT
public:
    std::optional<QString> build() override;
    Task<> setVoice(std::optional<QString> id);
};
extern const NotifierProvider<KoreanVoiceController> koreanVoiceProvider;

extern const Provider<std::shared_ptr<VoicePackAssets>> supertonicAssetsProvider;

class KoreanPackNotifier : public VoicePackNotifier
{
    Q_OBJECT
protected:
    std::shared_ptr<VoicePackAssets> assets() override;
    Task<> chooseVoice() override;
    Task<> forgetVoice() override;
    std::shared_ptr<VoiceEngine> engine() override;
};
extern const NotifierProvider<KoreanPackNotifier> koreanPackProvider;

// There while the pack is ready.
extern const Provider<std::shared_ptr<SupertonicEngine>> supertonicEngineProvider;
