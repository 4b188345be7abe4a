#pragma once
#include "app/ui/game_ocr/profiles/profile_session.h"

// A picture that the user's AI provider is to read.
struct AiReading
{
    OcrObservation observation; // what it shows
    QByteArray picture;
    bool automatic = false;
    bool isText = false; // of its region: it takes the place of what was read there, and its words are looked up
    bool forOverlay = false;
};

// Has pictures read by AI one at a time. One more may wait: an automatic one gives way to newer ones, and one that the
// user has asked for only to another such.
class AiReadings : public KeptAlive
{
public:
    explicit AiReadings(std::shared_ptr<ProfileSession> session) : m_session(std::move(session)) {}

    // Ends when the picture has been read, or won't be. Needs no turn, but takes some.
    Task<> offer(AiReading reading);
    void cancel();
    void resume() { m_isPaused = false; } // automatic ones, after the provider has refused the user's account
    bool isBusy() const { return m_isBusy; }
    bool mayReadByItself(const CaptureRegion &region) const;

private:
    struct Request
    {
        AiReading reading;
        GameAiAccess access;
        CancelToken wanted;
        Completer<> done = {};
    };

    bool isWanted(const Request &request) const;
    Task<> send(Request request);
    Task<> read(Request request);
    Task<bool> noteRequest(Request request);
    Task<> take(Request request, QString text);
    Task<> takeFailure(Request request, QString code);
    Task<> noteSkipped(Request request);
    void show(const Request &request, const OcrObservation &read);
    void goOn();

    const std::shared_ptr<ProfileSession> m_session;
    CancelToken m_wanted;
    bool m_isBusy = false;
    bool m_isPaused = false;
    std::optional<Request> m_waiting;
};
