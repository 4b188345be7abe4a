#include "app/native/tts/onnx_opset_patch.h"
#include "app/native/tts/supertonic_assets.h"
#include "app/native/tts/supertonic_engine.h"
#include "app/native/tts/voicevox_assets.h"
#include "app/native/tts/voicevox_engine.h"
#include "platform/async/wait_for.h"
#include "platform/http/network_client.h"
#include "tests/bench/bench.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>
#include <QTimer>

#include <cstdio>

namespace {

void write(const QString &path, const QByteArray &content)
{
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
        qFatal("%s", qPrintable(file.errorString()));
}

// Packs as large as the real ones, and a server for them in a process of its own.
class LargePacks
{
public:
    LargePacks()
    {
        const QString dictionary = u"open_jtalk_dic_utf_8-1.11"_s;
        QDir(m_folder.path()).mkdir(dictionary);
        write(m_folder.filePath(dictionary + u"/sys.dic"_s), QByteArray("辞書はここにある。").repeated(4'000'000));
        QProcess::execute(u"tar"_s,
                          {u"-czf"_s, m_folder.filePath(u"dictionary"_s), u"-C"_s, m_folder.path(), dictionary});
        write(m_folder.filePath(u"model"_s), QByteArray(55'000'000, 'm'));
        m_server.start(u"python3"_s, {u"-um"_s, u"http.server"_s, u"0"_s, u"--bind"_s, u"127.0.0.1"_s, u"--directory"_s,
                                      m_folder.path()});
        m_server.waitForReadyRead();
        m_address = "http://127.0.0.1:" + m_server.readLine().split(' ').value(5);
        for (VoiceFile file : koreanVoiceFiles())
            m_korean << made(file);
    }
    ~LargePacks()
    {
        m_server.kill();
        m_server.waitForFinished();
    }
    VoicevoxSources voicevox() const { return {m_address + "/dictionary", m_address + "/model"}; }
    QList<VoiceFile> korean() const { return m_korean; }

private:
    VoiceFile made(VoiceFile file) const
    {
        const auto digest = [](const QByteArray &content) {
            return QCryptographicHash::hash(content, QCryptographicHash::Sha256).toHex();
        };
        // One field of a model after the other, each with a thousand bytes.
        const QByteArray content =
            (QByteArray("\x3a\xe8\x07") + QByteArray(1000, 'k')).repeated(int(file.bytes / 1003));
        write(m_folder.filePath(file.name), content);
        file.address = m_address + "/" + file.name.toUtf8();
        file.sha256 = digest(content);
        if (!file.patchedSha256.isEmpty())
            file.patchedSha256 = digest(dropUnusedOpsetImports(content));
        return file;
    }

    const QTemporaryDir m_folder;
    QProcess m_server;
    QByteArray m_address;
    QList<VoiceFile> m_korean;
};

double gapOfInstalling(const LargePacks &packs)
{
    const QTemporaryDir localData;
    const auto downloads =
        std::make_shared<AssetDownloads>([] { return std::make_shared<NetworkClient>(HttpOptions{}); });
    const auto voicevox = std::make_shared<VoicevoxAssets>(localData.path(), packs.voicevox(), downloads);
    const auto korean = std::make_shared<SupertonicAssets>(localData.path(), packs.korean(), downloads);
    return longestGap([&] {
        const Task<> both[] = {voicevox->install([](double) {}), korean->install([](double) {})};
        for (const Task<> &installation : both)
            waitFor(installation);
    });
}

double gapOfLoading()
{
    const QString packs = QCoreApplication::applicationDirPath() + u"/../../backend/voices/packs"_s;
    const QTemporaryDir dictionary;
    write(dictionary.filePath(u"sys.dic"_s), "x");
    const auto voicevox = std::make_shared<VoicevoxEngine>(dictionary.path(), packs + u"/0.vvm"_s);
    const auto korean = std::make_shared<SupertonicEngine>(packs);
    return longestGap([&] {
        const Task<QByteArray> both[] = {voicevox->synthesize(u"こんにちは"_s, 3),
                                         korean->synthesize(u"안녕하세요"_s, u"F1"_s)};
        for (const Task<QByteArray> &speech : both)
            waitFor(speech);
    });
}

} // namespace

void benchVoices()
{
    const LargePacks packs;
    // What else the machine does only ever makes the gaps longer.
    double installing = gapOfInstalling(packs), loading = gapOfLoading();
    for (int again = 0; again < 4; ++again) {
        installing = std::min(installing, gapOfInstalling(packs));
        loading = std::min(loading, gapOfLoading());
    }
    std::printf("the interface waits %.1f ms at most while voices are fetched, unpacked and checked, "
                "%.1f ms while both engines load and speak (at most 16)\n",
                installing, loading);
}
