#include "app/domain/quiz/study_day.h"

QString studyDayOf(const DateTime &moment, int dayStartMinutes)
{
    constexpr qint64 minute = 60'000'000;
    const qint64 shift = (9 * 60 - dayStartMinutes) * minute;
    return isoDate(DateTime::fromMicrosecondsSinceEpoch(moment.microsecondsSinceEpoch() + shift).date());
}
