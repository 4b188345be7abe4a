#pragma once
#include "platform/async/task.h"

#include <QByteArray>
#include <QCache>
#include <QString>

struct Utterance
{
    QString text;
    QString voice;
    QString reading = {}; // of a Japanese text, in kana, if known
    double speed = 1;
};

// Speaks through a foreign library. Made, used and destroyed on the engine's own thread.
class Voice
{
public:
    virtual ~Voice() = default;
    virtual QByteArray speak(const Utterance &utterance) = 0; // the bytes of a WAV file
};

// What the downloaded voices have in common. The first request starts a thread that loads the models and then answers
// one request after another; the latest 64 results are kept. Lives in a std::shared_ptr.
class VoiceEngine : public KeptAlive
{
public:
    ~VoiceEngine() override;

    // Every request without an answer fails, and so does every later one. What is being spoken is finished unheard.
    virtual void dispose();
    // Ends when nothing works with the pack's files any more. For after dispose().
    Task<> ended() const { return m_ended; }
    bool isDisposed() const { return m_disposed; }

    // Every request that isn't being spoken yet fails: nobody wants to hear it any more.
    void dropWaiting();

protected:
    using Load = std::function<std::unique_ptr<Voice>()>;
    VoiceEngine(QString name, Load load) : m_name(std::move(name)), m_load(std::move(load)) {}

    Task<QByteArray> spoken(Utterance utterance);
    virtual std::exception_ptr requestFailure(const std::string &text) const; // what the thread said about one request

private:
    class Requests;
    static void serve(const std::weak_ptr<VoiceEngine> &engine, Requests &requests, const QString &name,
                      const Load &load);

    Task<QByteArray> send(const Utterance &utterance);
    void start();
    void answer(int id, const QByteArray &sound);
    void fail(int id, const std::exception_ptr &failure);
    void failAll(const std::exception_ptr &failure);

    const QString m_name;
    const Load m_load;
    QCache<QString, QByteArray> m_cache{64};
    std::shared_ptr<Requests> m_requests; // once the thread has started
    std::map<int, Completer<QByteArray>> m_pending;
    int m_nextId = 0;
    std::exception_ptr m_loadFailure;
    bool m_disposed = false;
    Task<> m_ended = Task<>::ready();
};
