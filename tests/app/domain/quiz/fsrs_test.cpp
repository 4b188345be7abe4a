#include "app/domain/quiz/review.h"

#include <QTest>

#include <cmath>

using enum ReviewRating;
Q_DECLARE_METATYPE(ReviewRating)

namespace {

constexpr qint64 second = 1'000'000;
constexpr qint64 day = 86'400 * second;
const DateTime start(QDateTime({2026, 3, 1}, {9, 0}, Qt::UTC));

DateTime after(const DateTime &time, qint64 microseconds)
{
    return DateTime::fromMicrosecondsSinceEpoch(time.microsecondsSinceEpoch() + microseconds);
}
bool close(double actual, double expected) { return std::abs(actual - expected) < 0.5e-6; }

StudyProgress inReview(double stability, double difficulty)
{
    return {.nextReview = start,
            .lastReviewedAt = start,
            .stability = stability,
            .difficulty = difficulty,
            .cardState = StudyProgress::Review};
}

} // namespace

class FsrsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void matchesReferenceValues()
    {
        const double firsts[][2] = {{0.212, 6.4133}, {1.2931, 5.112171}, {2.3065, 2.118104}, {8.2956, 1}};
        const double tenDaysLater[] = {1.391987, 23.246875, 32.026729, 51.253862};
        for (int i = 0; i < 4; ++i) {
            const auto rating = ReviewRating(i + 1);
            const StudyProgress first = reviewCard({}, rating, start);
            QVERIFY2(close(first.stability, firsts[i][0]), qPrintable(QString::number(first.stability)));
            QVERIFY2(close(first.difficulty, firsts[i][1]), qPrintable(QString::number(first.difficulty)));
            const double stability = reviewCard(inReview(10, 5), rating, after(start, 10 * day)).stability;
            QVERIFY2(close(stability, tenDaysLater[i]), qPrintable(QString::number(stability, 'g', 10)));
        }
    }

    void matchesReferenceHistory()
    {
        StudyProgress progress;
        DateTime moment = start;
        QList<int> days;
        for (const auto rating : {good, good, good, good, good, good, again, again, good, good, good, good, good}) {
            progress = reviewCard(progress, rating, moment);
            moment = progress.nextReview;
            days << progress.scheduledDays;
        }
        QCOMPARE(days, QList<int>({0, 2, 11, 46, 163, 498, 0, 0, 2, 4, 7, 12, 21}));
        QCOMPARE(progress.lapses, 1); // only the first failure found the card learnt
    }

    void takesSteps_data()
    {
        QTest::addColumn<int>("cardState");
        QTest::addColumn<int>("step");
        QTest::addColumn<ReviewRating>("rating");
        QTest::addColumn<int>("nextState");
        QTest::addColumn<int>("nextStep");
        QTest::addColumn<int>("seconds"); // 0: days
        QTest::newRow("new, again") << 0 << 0 << again << 1 << 0 << 60;
        QTest::newRow("new, hard") << 0 << 0 << hard << 1 << 0 << 330;
        QTest::newRow("new, good") << 0 << 0 << good << 1 << 1 << 600;
        QTest::newRow("new, easy") << 0 << 0 << easy << 2 << 0 << 0;
        QTest::newRow("learning, again") << 1 << 1 << again << 1 << 0 << 60;
        QTest::newRow("learning, hard") << 1 << 1 << hard << 1 << 1 << 600;
        QTest::newRow("learning, good") << 1 << 1 << good << 2 << 0 << 0;
        QTest::newRow("review, again") << 2 << 0 << again << 3 << 0 << 600;
        QTest::newRow("review, hard") << 2 << 0 << hard << 2 << 0 << 0;
        QTest::newRow("relearning, again") << 3 << 0 << again << 3 << 0 << 600;
        QTest::newRow("relearning, hard") << 3 << 0 << hard << 3 << 0 << 900;
        QTest::newRow("relearning, good") << 3 << 0 << good << 2 << 0 << 0;
    }
    void takesSteps()
    {
        QFETCH(int, cardState);
        QFETCH(int, step);
        QFETCH(ReviewRating, rating);
        QFETCH(int, seconds);
        StudyProgress before = inReview(5, 5);
        before.cardState = cardState;
        before.learningSteps = step;
        const StudyProgress next = reviewCard(before, rating, start);
        QTEST(next.cardState, "nextState");
        QTEST(next.learningSteps, "nextStep");
        QCOMPARE(next.nextReview, after(start, seconds > 0 ? seconds * second : next.scheduledDays * day));
        QCOMPARE(next.scheduledDays > 0, seconds == 0);
        QCOMPARE(next.lapses, cardState == 2 && rating == again ? 1 : 0);
    }

    void countsWholeDays()
    {
        QCOMPARE(reviewCard(inReview(5, 5), good, after(start, 36 * 3600 * second)).elapsedDays, 1);
        QCOMPARE(reviewCard(inReview(5, 5), good, after(start, -3 * day)).elapsedDays,
                 0); // the clock was set back
        QCOMPARE(reviewCard(inReview(30'000, 1), easy, after(start, 30'000 * day)).scheduledDays, 36'500);
    }

    void survivesBrokenProgress()
    {
        const StudyProgress next = reviewCard(inReview(0, 0), good, after(start, 5 * day));
        QVERIFY(std::isfinite(next.stability) && std::isfinite(next.difficulty));
    }

    void buildsReview()
    {
        DueCard card;
        card.word.id = u"w1"_s;
        card.progress.nextReview = start;
        const QDateTime inSeoul(QDate(2026, 3, 1), QTime(18, 0), Qt::LocalTime);
        const auto review = buildReview(card, u"word"_s, good, DateTime(inSeoul));
        QCOMPARE(review.quality, 3);
        QCOMPARE(review.cardType, u"word"_s);
        QCOMPARE(review.wordId, u"w1"_s);
        QCOMPARE(review.nextReview.toText(), u"2026-03-01T09:10:00.000Z"_s);
        QCOMPARE(review.learningSteps, 1);
        QCOMPARE(review.easeFactor, 2.5);
        QVERIFY(!review.reviewId && !review.studyDate);
    }
};

QTEST_GUILESS_MAIN(FsrsTest)
#include "fsrs_test.moc"
