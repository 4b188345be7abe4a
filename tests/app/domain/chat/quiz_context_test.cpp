#include "app/domain/chat/quiz_context.h"

#include <QTest>

class QuizContextTest : public QObject
{
    Q_OBJECT

    static ReviewSnapshot picked(std::optional<QString> choice)
    {
        return {.example = ExampleSnapshot{.answer = u"食べる"_s, .picked = std::move(choice)}};
    }
    static ReviewSnapshot written(bool correct, std::optional<QString> recognized)
    {
        return {.writing = WritingSnapshot{.answer = u"犬"_s, .correct = correct, .recognized = std::move(recognized)}};
    }

private Q_SLOTS:
    void tellsWhatARecordSays_data()
    {
        QTest::addColumn<std::optional<QString>>("cardType");
        QTest::addColumn<std::optional<ReviewSnapshot>>("snapshot");
        QTest::addColumn<QuizReviewOutcome>("expected");
        const auto row = [](const char *name, std::optional<QString> type, std::optional<ReviewSnapshot> snapshot,
                            const QuizReviewOutcome &expected) {
            QTest::newRow(name) << std::move(type) << std::move(snapshot) << expected;
        };
        using enum QuizAnswerOutcome;
        row("the right choice", u"word"_s, picked(u"食べる"_s), {u"example"_s, correct, u"食べる"_s});
        row("no choice in time", u"example"_s, picked({}), {u"example"_s, incorrect, {}});
        row("written wrongly", u"writing"_s, written(false, u""_s), {u"writing"_s, incorrect, u""_s});
        row("a word card", u"word"_s, {}, {u"word"_s, selfRated, {}});
        row("an example without its record", u"example"_s, ReviewSnapshot{}, {u"example"_s, unknown, {}});
        row("a kind of a later version", u"speaking"_s, {}, {u"unknown"_s, unknown, {}});
        row("no kind", {}, {}, {u"unknown"_s, unknown, {}});
    }
    void tellsWhatARecordSays()
    {
        QFETCH(std::optional<QString>, cardType);
        QFETCH(std::optional<ReviewSnapshot>, snapshot);
        QFETCH(QuizReviewOutcome, expected);
        QCOMPARE(quizReviewOutcome(cardType, snapshot), expected);
        QCOMPARE(recordedAnswer(cardType, snapshot).has_value(), expected.isGraded());
    }

    void sumsUpByTheRating()
    {
        const WordResponse word{.meaning = u"to eat"_s, .reading = u"たべる"_s, .term = u"食べる"_s};
        const QuizMiss rightButForgotten = quizSummaryCard(word, u"example"_s, 1, picked(u"食べる"_s));
        const QuizMiss wrongButRatedEasy = quizSummaryCard(word, u"writing"_s, 4, written(false, {}));
        const QuizMiss hard = quizSummaryCard(word, u"word"_s, 2, {});
        const QuizSessionSummary summary =
            summarizeQuizOutcomes({rightButForgotten, wrongButRatedEasy, hard}, u"2026-03-05"_s);
        QCOMPARE(summary.total, 3);
        QCOMPARE(summary.correct, 1);
        QCOMPARE(summary.misses, (QList{rightButForgotten, hard}));
        QCOMPARE(summary.outcomeCounts, (std::array{1, 1, 1, 0}));
        QCOMPARE(summary.date, u"2026-03-05"_s);
    }
};

QTEST_GUILESS_MAIN(QuizContextTest)
#include "quiz_context_test.moc"
