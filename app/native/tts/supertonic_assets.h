#pragma once
#include "app/config/voice_sources.h"
#include "app/native/tts/voice_pack.h"

struct SupertonicIntegrityException : std::runtime_error
{
    explicit SupertonicIntegrityException(const QString &fileName)
        : std::runtime_error("SupertonicIntegrityException: " + fileName.toStdString())
    {}
};

// The models and styles of the Korean voices, each proven by its digest.
class SupertonicAssets : public VoicePackAssets
{
public:
    SupertonicAssets(const QString &localData, QList<VoiceFile> files, std::shared_ptr<AssetDownloads> downloads);

    bool isOffered() const override;
    Task<bool> isInstalled() override;
    Task<> remove() override;

private:
    Task<> installMissing(DownloadProgress progress) override;
    Task<> fetch(VoiceFile file, DownloadProgress progress);

    const QList<VoiceFile> m_files;
};
