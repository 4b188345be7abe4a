#pragma once
#include "app/data/game/game_ai.h"
#include "app/domain/game/capture_profile.h"
#include "app/domain/game/profile_history.h"
#include "app/domain/game/recent_pictures.h"
#include "app/domain/game/recent_texts.h"
#include "app/domain/new_id.h"

// The user's choice of AI provider, and whether it can read pictures now.
struct GameAiAccess
{
    AiProvider provider = AiProvider::openai;
    std::optional<GameAiConfiguration> configuration = {};

    bool isAvailable() const { return configuration.has_value(); }
    QString modelId() const { return infoOf(fixedModel(provider)).id; }
    bool operator==(const GameAiAccess &) const = default;
};
extern const Provider<GameAiAccess> gameAiAccessProvider;

// Games let a mark blink behind a text that waits for the player, and it may be read as a comma or a bar.
bool isSameLine(QString one, QString other);

// A run of a profile, with what its regions have shown so far. Everything is kept by the region's identifier, and
// frames by the key that the program around us gives them.
struct ProfileRun
{
    enum Mode { Once, Live, AiOnly }; // the last is live, too, and has every region read by AI, whatever its own mode

    const CaptureProfile profile;
    QString targetId;
    const Mode mode;
    const GameAiAccess access; // at its start
    const QString id = newId();

    QHash<QString, OcrObservation> latest = {};
    QHash<QString, QString> lastFrames = {};                   // of the last capture
    QHash<QString, RecentPictures<QString>> framesBefore = {}; // the last capture
    QHash<QString, QString> handledFrames = {};                // that need neither be sent nor read again

    struct FirstLook
    {
        QString text;
        int looks = 0; // that each found another text
    };
    QHash<QString, FirstLook> firstLooks = {}; // at texts that a live run hasn't taken yet
    QSet<QString> news = {}; // regions whose texts belong together: each came while another one was still being written
    // Frames that a model could not be asked about, until they may be offered again: after twice as many looks each
    // time.
    static constexpr int firstRetryPause = 20;
    int retryPause = firstRetryPause;
    int looksUntilRetry = 0;
    QHash<QString, QString> unansweredFrames = {};
    int misses = 0; // of the target, one after the other

    RecentTexts<GameProfileHistory::FrameOfRegion> readings{64}; // in the history or not

    bool isLive() const { return mode != Once; }
    bool shows(const QString &regionId, const QString &text) const;
    // Whether the look before has found the same text, so that it isn't one that is still being written.
    bool hasSettled(const QString &regionId, const QString &text);
    void retryLater(const QString &regionId, const QString &frame);
    void countLook();
    GameRegionAiMode modeOf(const CaptureRegion &region) const;
    Json startRecord(const DateTime &at) const;
    Json endRecord(const DateTime &at) const;
};
