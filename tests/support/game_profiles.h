#pragma once
#include "app/data/game/game_profile_store.h"
#include "platform/async/wait_for.h"

// Capture profiles and what their runs leave behind.

inline CaptureProfile captureProfile(const QString &id, const QString &name, qint64 revision = 1)
{
    return {.id = id,
            .name = name,
            .revision = revision,
            .target = {.kind = QStringLiteral("window"),
                       .appId = QStringLiteral("game.exe"),
                       .title = QStringLiteral("物語"),
                       .label = QStringLiteral("物語")},
            .regions = {{.id = QStringLiteral("dialogue"), .label = QStringLiteral("Dialogue"), .top = 0.75},
                        {.id = QStringLiteral("name"), .label = QStringLiteral("Name"), .right = 0.25, .bottom = 0.5}}};
}

inline DateTime secondsIntoRun(int seconds)
{
    return DateTime::fromMicrosecondsSinceEpoch((1'780'000'000LL + seconds) * 1'000'000);
}

inline Json runStarted(const QString &runId, int second = 0)
{
    return {{"type", "runStarted"},
            {"runId", runId.toStdString()},
            {"mode", "live"},
            {"at", secondsIntoRun(second).toText().toStdString()},
            {"revision", 1},
            {"regions", {{{"id", "dialogue"}, {"label", "Dialogue"}}, {{"id", "name"}, {"label", "Name"}}}}};
}

inline Json runEnded(const QString &runId, int second)
{
    return {
        {"type", "runEnded"}, {"runId", runId.toStdString()}, {"at", secondsIntoRun(second).toText().toStdString()}};
}

inline OcrObservation observed(const QString &runId, int second, const QString &text)
{
    return {.id = runId + QStringLiteral("-%1-dialogue").arg(second),
            .runId = runId,
            .regionId = QStringLiteral("dialogue"),
            .regionLabel = QStringLiteral("Dialogue"),
            .text = text,
            .source = QStringLiteral("live"),
            .frameKey = runId + QStringLiteral("-frame%1").arg(second),
            .at = secondsIntoRun(second),
            .isNew = true};
}

// As the machine's own recognition leaves it.
inline Json localReading(const OcrObservation &observation)
{
    Json record = observation.toRecord();
    record["recognizerRevision"] = GameProfileHistory::recognizerRevision;
    return record;
}

// Leaves a profile on the disk, as an earlier start of the program did, with one run that has read these texts.
inline void storeProfile(const QString &folder, const QString &flavour, const QString &userId,
                         const CaptureProfile &profile, const QStringList &texts)
{
    const auto store = std::make_shared<GameProfileStore>(folder, flavour, userId);
    const QString runId = profile.id + QStringLiteral("-run");
    QList<Json> records{runStarted(runId)};
    for (const QString &text : texts)
        records << localReading(observed(runId, int(records.size()), text));
    records << runEnded(runId, int(records.size()));
    waitFor(store->open());
    waitFor(store->save(profile));
    waitFor(store->append(profile.id, runId, records, std::make_shared<GameProfileHistory>()));
    waitFor(store->close());
}
