#include "app/domain/survey/survey.h"

SurveySections SurveySections::of(int milestone)
{
    using enum SurveyFeature;
    if (milestone != 7 && milestone != 30)
        return {.features = {WordsWordbooks, Quiz}};
    return {.features = {WordsWordbooks, Quiz, Assistant, Dictionary, TtsWriting},
            .askFeatureRequests = true,
            .askPurchaseIntent = true,
            .askPrices = milestone == 30};
}

bool isPutOff(const DateTime &dismissed, const DateTime &now)
{
    static constexpr qint64 twelveHours = 12 * 3600 * qint64(1000000);
    const qint64 passed = now.microsecondsSinceEpoch() - dismissed.microsecondsSinceEpoch();
    return passed >= 0 && passed < twelveHours; // a clock that was set back must not hide it for long
}
