#include "app/ui/quiz/session/quiz_report.h"

#include "app/domain/quiz/accuracy.h"
#include "app/domain/writing/ink.h"

int QuizSessionReportStats::accuracy() const { return computeWeightedAccuracy({again, hard, good, easy, mastered}); }

QuizSessionReportStats QuizSessionReportStats::fromDailyStats(const DailyStatsResponse &day)
{
    return {day.reviewCount,           day.newCount, day.againCount, day.hardCount, day.goodCount, day.easyCount,
            day.masteredInSessionCount};
}

QuizSessionReportStats QuizSessionReportStats::of(const QuizSessionState &session)
{
    QuizSessionReportStats stats = fromDailyStats(session.todayStats.value_or(DailyStatsResponse()));
    stats.mastered += session.masteredCount;
    for (auto rated = session.ratings.begin(); rated != session.ratings.end(); ++rated) {
        const StudyProgressResponse &progress = session.cards[rated.key()].item.progress;
        const bool wasNew = progress.cardState == 0 && progress.reviewCount == 0;
        ++(wasNew ? stats.fresh : stats.reviewed);
        switch (rated.value()) {
        case ReviewRating::again:
            ++stats.again;
            break;
        case ReviewRating::hard:
            ++stats.hard;
            break;
        case ReviewRating::good:
            ++stats.good;
            break;
        case ReviewRating::easy:
            ++stats.easy;
            break;
        }
    }
    return stats;
}

QuizSessionReportStats QuizReport::ofSession(const QVariant &session)
{
    return QuizSessionReportStats::of(session.value<QuizSessionState>());
}

QuizSessionReportStats QuizReport::ofDay(const QVariant &stats)
{
    return QuizSessionReportStats::fromDailyStats(stats.value<DailyStatsResponse>());
}

QString QuizReport::ratingLabel(int rating)
{
    switch (ReviewRating(rating)) {
    case ReviewRating::again:
        return u"quiz.again"_s;
    case ReviewRating::hard:
        return u"quiz.hard"_s;
    case ReviewRating::good:
        return u"quiz.good"_s;
    case ReviewRating::easy:
        break;
    }
    return u"quiz.easy"_s;
}

WritingVerdict QuizReport::writingVerdict(const QString &answer, const QStringList &candidates)
{
    return {candidates.value(0), gradesAsCorrect(answer, candidates)};
}
