#pragma once
#include "app/native/game_ocr/profiles/game_profile_state.h"

// What the screens ask about a history.

inline constexpr qsizetype lengthOfHistoryPage = 24;
// The newest first, from the one after `last` on, or from the newest when that is empty. Empty filters take all.
QList<OcrObservation> pageOf(const GameProfileHistory &history, const QString &last, const QString &regionId,
                             const QString &runId);
QString aiTextOf(const GameProfileHistory &history, const QString &observationId);
// The texts before and after it in the same run and region.
GameLineContext contextOf(const GameProfileHistory &history, const OcrObservation &observation);
// What the regions show now; nothing before the first observation.
QList<GameRegionResult> resultsOf(const GameProfileHistory &history, const QList<CaptureRegion> &regions,
                                  const QHash<QString, OcrObservation> &latest);
