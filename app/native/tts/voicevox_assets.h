#pragma once
#include "app/config/voice_sources.h"
#include "app/native/tts/voice_pack.h"

// A dictionary for reading Japanese and the model with the voices.
class VoicevoxAssets : public VoicePackAssets
{
public:
    VoicevoxAssets(const QString &localData, VoicevoxSources sources, std::shared_ptr<AssetDownloads> downloads);

    static QString dictDir(const QString &dir);
    static QString modelPath(const QString &dir);

    bool isOffered() const override { return !m_sources.dictionary.isEmpty() && !m_sources.model.isEmpty(); }
    Task<bool> isInstalled() override;
    Task<> remove() override;

private:
    Task<> installMissing(DownloadProgress progress) override;
    Task<> installDictionary(DownloadProgress progress);

    const VoicevoxSources m_sources;
};
