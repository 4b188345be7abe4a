#pragma once
#include "api/date_time.h"

#include <QList>

// What a survey can ask the user to rate.
enum class SurveyFeature { WordsWordbooks, Quiz, Assistant, Dictionary, TtsWriting };

// What the survey after so many days of use asks, besides what got in the way and further remarks. A milestone that
// we don't know yet gets the shortest one.
struct SurveySections
{
    QList<SurveyFeature> features;
    bool askFeatureRequests = false;
    bool askPurchaseIntent = false;
    bool askPrices = false;

    static SurveySections of(int milestone);
};

// Whether the user has put the survey off so lately that it isn't offered yet.
bool isPutOff(const DateTime &dismissed, const DateTime &now);
