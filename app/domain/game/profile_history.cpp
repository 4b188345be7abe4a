#include "app/domain/game/profile_history.h"

#include "app/domain/game/game_text.h"
#include "app/domain/words/record_lists.h"

using namespace Qt::StringLiterals;

template <typename T>
static T requiredIn(const Json &record, const char *key)
{
    T value{};
    JsonReader(record, "history record").required(key, value);
    return value;
}

static QString textOrNothing(JsonReader &reader, const char *key)
{
    std::optional<QString> text;
    reader.optional(key, text);
    return text.value_or(QString());
}

static bool isOfThisRecogniser(const Json &record)
{
    const auto revision = record.find("recognizerRevision");
    return revision != record.end() && *revision == GameProfileHistory::recognizerRevision;
}

OcrObservation OcrObservation::fromJson(const Json &record)
{
    OcrObservation observation;
    JsonReader reader(record, "OcrObservation");
    reader.required("id", observation.id);
    reader.required("runId", observation.runId);
    reader.required("regionId", observation.regionId);
    reader.required("regionLabel", observation.regionLabel);
    reader.required("text", observation.text);
    reader.required("source", observation.source);
    observation.frameKey = textOrNothing(reader, "frameKey");
    observation.imageId = textOrNothing(reader, "imageId");
    reader.required("at", observation.at);
    reader.required("isNew", observation.isNew);
    return observation;
}

Json OcrObservation::toRecord(const char *type) const
{
    Json record;
    JsonWriter writer(record, 13);
    writer.add("type", QString::fromLatin1(type));
    writer.add("id", id);
    writer.add("runId", runId);
    writer.add("regionId", regionId);
    writer.add("regionLabel", regionLabel);
    writer.add("text", text);
    writer.add("source", source);
    writer.add("frameKey", frameKey);
    writer.add("imageId", imageId.isEmpty() ? std::nullopt : std::optional(imageId));
    writer.add("at", at);
    writer.add("isNew", isNew);
    return record;
}

GameProfileAiAttempt GameProfileAiAttempt::fromJson(const Json &record)
{
    GameProfileAiAttempt attempt;
    JsonReader reader(record, "GameProfileAiAttempt");
    reader.required("observationId", attempt.observationId);
    reader.required("provider", attempt.provider);
    reader.required("model", attempt.model);
    reader.required("status", attempt.status);
    reader.required("automatic", attempt.automatic);
    attempt.text = textOrNothing(reader, "text");
    return attempt;
}

Json GameProfileAiAttempt::toRecord() const
{
    Json record;
    JsonWriter writer(record, 9);
    writer.add("type", u"ai"_s);
    writer.add("observationId", observationId);
    writer.add("provider", provider);
    writer.add("model", model);
    writer.add("status", status);
    writer.add("automatic", automatic);
    writer.add("text", text);
    return record;
}

void GameProfileHistory::apply(const Json &record)
{
    const auto type = requiredIn<QString>(record, "type");
    if (type == u"runStarted") {
        const GameProfileRun run{requiredIn<QString>(record, "runId"), requiredIn<DateTime>(record, "at"),
                                 requiredIn<QString>(record, "mode")};
        runs.insert(run.runId, run);
    } else if (type == u"runEnded") {
        requiredIn<DateTime>(record, "at");
        if (!runs.contains(requiredIn<QString>(record, "runId")))
            throw JsonFormatError("a run ended that had not begun");
    } else if (type == u"observation") {
        addObservation(record);
    } else if (type == u"aiAnchor") {
        addAnchor(record);
    } else if (type == u"ai") {
        addAttempt(record);
    } else if (type == u"frame") {
        if (isOfThisRecogniser(record))
            frameTexts.insert({requiredIn<QString>(record, "frameKey"), requiredIn<QString>(record, "regionId")},
                              requiredIn<QString>(record, "text"));
    } else {
        throw JsonFormatError("Unknown game OCR history record");
    }
}

void GameProfileHistory::check(const QList<Json> &records) const
{
    const auto named = [](const Json &record, const char *key) {
        return QString::fromStdString(record.value(key, std::string()));
    };
    GameProfileHistory trial; // with what of this one the records speak of
    for (const Json &record : records) {
        if (const auto *known = find(named(record, "observationId")))
            trial.observationsById.insert(known->id, *known);
        if (const auto run = runs.constFind(named(record, "runId")); run != runs.cend())
            trial.runs.insert(run->runId, *run);
        trial.apply(record);
    }
}

// Neighbours mostly have the same values. Sharing them makes long histories half as large.
static void shareTexts(OcrObservation &observation, const OcrObservation &previous)
{
    for (QString OcrObservation::*text :
         {&OcrObservation::runId, &OcrObservation::regionId, &OcrObservation::regionLabel, &OcrObservation::source}) {
        if (observation.*text == previous.*text)
            observation.*text = previous.*text;
    }
}

void GameProfileHistory::addObservation(const Json &record)
{
    auto observation = OcrObservation::fromJson(record);
    if (!observations.isEmpty())
        shareTexts(observation, observations.constLast());
    if (const auto *known = find(observation.id); known && !known->text.isEmpty())
        return;
    observations.append(observation);
    observationsById.insert(observation.id, observation);
    if (!observation.imageId.isEmpty())
        imageIds.insert(observation.imageId);
    if (!observation.text.isEmpty())
        seenTexts.insert({observation.regionId, gameOcrTextIdentity(observation.text)});
    if (!observation.frameKey.isEmpty() && isOfThisRecogniser(record))
        frameTexts.insert({observation.frameKey, observation.regionId}, observation.text);
}

void GameProfileHistory::addAnchor(const Json &record)
{
    const auto anchor = OcrObservation::fromJson(record);
    observationsById.insert(anchor.id, anchor);
    if (!anchor.imageId.isEmpty())
        imageIds.insert(anchor.imageId);
}

void GameProfileHistory::addAttempt(const Json &record)
{
    const auto attempt = GameProfileAiAttempt::fromJson(record);
    const auto *observation = find(attempt.observationId);
    if (!observation)
        throw JsonFormatError("an AI reading of something unknown");
    attempts.insert(attempt.observationId, attempt);
    auto &known = frameAttempts[{{observation->frameKey, observation->regionId}, attempt.model, attempt.provider}];
    if (known.status != u"ok" || attempt.status == u"ok")
        known = attempt;
    const auto reused = record.find("reused");
    if (!attempt.automatic || (reused != record.end() && *reused == true))
        return;
    autoRequested += attempt.status == u"requested";
    autoSucceeded += attempt.status == u"ok";
    autoSkipped += attempt.status == u"skipped";
}

void GameProfileHistory::sortByTime()
{
    const auto time = [](const OcrObservation &seen) { return seen.at.microsecondsSinceEpoch(); };
    if (!std::ranges::is_sorted(std::as_const(observations), {}, time))
        observations = sortedBy(observations, time);
}

const OcrObservation *GameProfileHistory::find(const QString &observationId) const
{
    const auto found = observationsById.constFind(observationId);
    return found == observationsById.cend() ? nullptr : &*found;
}

bool GameProfileHistory::hasShown(const QString &regionId, const QString &text) const
{
    return seenTexts.contains({regionId, gameOcrTextIdentity(text)});
}
