#include "app/native/tts/voicevox_assets.h"

#include "platform/async/background.h"
#include "platform/async/ended.h"
#include "platform/storage/files.h"
#include "platform/storage/unpack.h"

static const auto dictionary = u"open_jtalk_dic_utf_8-1.11"_s;
static constexpr double dictionaryShare = 0.29648241206030157; // of the bytes to fetch

// The dictionary is there as soon as this file is.
static const auto mark = u"/sys.dic"_s;
static QString markOf(const QString &dir) { return VoicevoxAssets::dictDir(dir) + mark; }

VoicevoxAssets::VoicevoxAssets(const QString &localData, VoicevoxSources sources,
                               std::shared_ptr<AssetDownloads> downloads)
    : VoicePackAssets(localData + u"/voicevox"_s, u"voicevox-assets"_s, std::move(downloads)),
      m_sources(std::move(sources))
{}

QString VoicevoxAssets::dictDir(const QString &dir) { return dir + u'/' + dictionary; }
QString VoicevoxAssets::modelPath(const QString &dir) { return dir + u"/0.vvm"_s; }

Task<bool> VoicevoxAssets::isInstalled()
{
    return readInBackground([dir = dir()] { return QFile::exists(markOf(dir)) && QFile::exists(modelPath(dir)); });
}

Task<> VoicevoxAssets::installMissing(DownloadProgress progress)
{
    const auto exists = [](const QString &path) { return readInBackground([path] { return QFile::exists(path); }); };
    if (!co_await exists(markOf(dir())))
        co_await installDictionary([progress](double fraction) { progress(fraction * dictionaryShare); });
    if (!co_await exists(modelPath(dir())))
        co_await download(m_sources.model, modelPath(dir()), [progress](double fraction) {
            progress(dictionaryShare + fraction * (1 - dictionaryShare));
        });
    progress(1);
}

// Unpacked beside its place: it is there as a whole, or not at all.
Task<> VoicevoxAssets::installDictionary(DownloadProgress progress)
{
    const QString archive = path(dictionary + u".tar.gz"_s);
    co_await download(m_sources.dictionary, archive, progress);
    const auto unpacking =
        inBackground([archive, unpacked = path(u"unpacked"_s), place = dictDir(dir()), stop = stopped()] {
            deleteAll(unpacked);
            unpack(archive, unpacked, stop);
            if (!QFile::exists(unpacked + u'/' + dictionary + mark))
                throw std::runtime_error("the archive holds no dictionary");
            deleteAll(place); // what a removal left
            moveTo(unpacked + u'/' + dictionary, place);
        });
    co_await ended(unpacking);
    co_await inBackground([archive, unpacked = path(u"unpacked"_s)] {
        deleteAll(unpacked);
        deleteAll(archive);
    });
    unpacking.result();
}

Task<> VoicevoxAssets::remove()
{
    return inBackground([dir = dir()] {
        deleteAll(markOf(dir));
        deleteAll(dir);
    });
}
