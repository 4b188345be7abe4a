#pragma once
#include "app/native/tts/asset_downloads.h"
#include "app/native/tts/voice_engine.h"
#include "platform/state/reply.h"

#include <stop_token>

// The files of a pack of voices, in a folder for local data that all users of this machine share.
class VoicePackAssets : public KeptAlive
{
public:
    VoicePackAssets(QString dir, QString group, std::shared_ptr<AssetDownloads> downloads)
        : m_dir(std::move(dir)), m_group(std::move(group)), m_downloads(std::move(downloads))
    {}
    const QString &dir() const { return m_dir; }
    virtual bool isOffered() const = 0; // whether we know where to fetch it
    virtual Task<bool> isInstalled() = 0;
    // Fetches what is missing. After a cancel or a full disk nothing stays of it.
    Task<> install(DownloadProgress progress);
    virtual Task<> remove() = 0;
    // Whether there was an installation to pause, to resume, to cancel. Between two downloads, too: a pause then holds
    // before the next one, or before the end.
    bool pause();
    bool resume();
    bool cancel();
    // Ends what runs on worker threads, so that the program can end, too.
    void stop() { m_stop.request_stop(); }

protected:
    virtual Task<> installMissing(DownloadProgress progress) = 0;
    // Ends when the user lets the installation go on, and throws when it was cancelled.
    Task<> mayGoOn();
    QString path(const QString &name) const { return m_dir + u'/' + name; }
    Task<> download(QByteArray address, QString path, DownloadProgress progress);
    std::stop_token stopped() const { return m_stop.get_token(); }

private:
    const QString m_dir;
    const QString m_group;
    const std::shared_ptr<AssetDownloads> m_downloads;
    std::stop_source m_stop;
    std::optional<Completer<>> m_pause;
    bool m_isInstalling = false;
    bool m_isCancelled = false;
};

struct VoicePackState
{
    Q_GADGET
    Q_PROPERTY(QString phase READ phase)
    Q_PROPERTY(double progress MEMBER progress)
    Q_PROPERTY(bool ready READ isReady)
    Q_PROPERTY(bool removing MEMBER removing)
    Q_PROPERTY(bool diskFull MEMBER diskFull)
public:
    enum Status { absent, downloading, paused, ready, failed, cancelled };
    Q_ENUM(Status)

    Status status = absent; // also while it isn't known yet
    double progress = 0;    // 0 to 1, of the running or the last download
    QString error;          // what ended the last download
    bool diskFull = false;  // which was the reason
    QString dir;            // the folder of the pack, once it is known
    bool removing = false;  // while its files are being deleted

    QString phase() const; // the status by its name, for screens; "absent" when it was cancelled
    bool isReady() const { return status == ready && !dir.isEmpty() && !removing; }
    QString readyDir() const { return isReady() ? dir : QString(); }
    bool isBusy() const { return status == downloading || status == paused || removing; }
    bool operator==(const VoicePackState &) const = default;
};

// A pack that the user may download, pause, cancel and remove. It outlasts a change of user.
class VoicePackNotifier : public Notifier<VoicePackState>
{
    Q_OBJECT
public:
    VoicePackState build() override;
    // Ends, always without a failure, when it is known whether the pack is there.
    const Task<> &probed() const { return *m_probed; }

    // Whether this build knows where to fetch the pack.
    Q_INVOKABLE bool isOffered() { return assets()->isOffered(); }
    Q_INVOKABLE Reply install() { return runInstall(); }
    Q_INVOKABLE void pause();
    Q_INVOKABLE void resume();
    Q_INVOKABLE bool cancel();
    Q_INVOKABLE Reply remove() { return runRemove(); }

protected:
    virtual std::shared_ptr<VoicePackAssets> assets() = 0;
    virtual Task<> chooseVoice() = 0;                  // after an installation
    virtual Task<> forgetVoice() = 0;                  // after a removal
    virtual std::shared_ptr<VoiceEngine> engine() = 0; // which reads the files

private:
    Task<> probe();
    Task<> runInstall();
    Task<> runRemove();
    void change(const std::function<void(VoicePackState &)> &change);

    std::optional<Task<>> m_probed;
};
