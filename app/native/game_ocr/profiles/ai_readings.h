#pragma once
#include "app/native/game_ocr/profiles/profile_session.h"

// A picture that the user's AI provider is to read.
struct AiReading
{
    OcrObservation observation; // what it shows
    QByteArray picture;
    bool automatic = false;
    bool isText = false; // of its region: it takes the place of what was read there, and its words are looked up
    bool forOverlay = false;
};

// Has pictures read by AI one at a time. Those that the user has asked for come first, and an automatic one gives way
// to a newer one of its region.
class AiReadings : public KeptAlive
{
public:
    explicit AiReadings(std::shared_ptr<ProfileSession> session) : m_session(std::move(session)) {}

    // Ends when the picture has been read, or won't be. Needs no turn, but takes some.
    Task<> offer(AiReading reading);
    void cancel();
    void keepOnly(const QHash<QString, QString> &frames); // of each region: nobody waits for what was read of others
    bool isReading(const QString &regionId, const QString &frame) const;
    void resume() { m_isPaused = false; } // automatic ones, after the provider has refused the user's account
    bool isPaused() const { return m_isPaused; }
    bool isBusy() const { return m_sent.has_value(); }
    bool mayReadByItself(const CaptureRegion &region) const;

private:
    struct Request
    {
        AiReading reading;
        GameAiAccess access;
        CancelToken wanted = {};
        Completer<> done = {};

        bool isOf(const QString &regionId, const QString &frame) const
        {
            return reading.observation.regionId == regionId && reading.observation.frameKey == frame;
        }
    };

    bool isWanted(const Request &request) const;
    void wait(const Request &request);
    Task<> send(Request request);
    Task<> read(Request request);
    Task<bool> noteRequest(Request request);
    Task<> take(Request request, QString text);
    Task<> takeFailure(Request request, QString code);
    Task<> noteSkipped(Request request);
    void show(const Request &request, const OcrObservation &read);
    void goOn();

    const std::shared_ptr<ProfileSession> m_session;
    std::optional<Request> m_sent;
    bool m_isPaused = false;
    QList<Request> m_waiting;
};
