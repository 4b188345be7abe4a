#include "app/ui/quiz/session/quiz_ask_ai.h"

#include <QTest>

// What the assistant learns of a session.
class QuizAskAiTest : public QObject
{
    Q_OBJECT
    static QuizCard card(const QString &term, QuizCardKind kind)
    {
        QuizCard card{.item = {.word = {.id = u"id-"_s + term}}, .kind = kind};
        card.item.word.term = term;
        card.item.word.reading = u"よみ"_s;
        if (kind == QuizCardKind::example)
            card.question = ExampleQuizCard{.target = {u"id-"_s + term, term},
                                            .sentence = {u"1"_s, u"パンを食べます。"_s, {}, u"빵을 먹습니다."_s},
                                            .distractors = {{u"b"_s, u"泳ぐ"_s, u"およぐ"_s, u"헤엄치다"_s}},
                                            .maskTarget = u"食べ"_s};
        return card;
    }
    static QuizHistoryCardResponse past(const QString &type, int rating, std::optional<ReviewSnapshot> snapshot = {})
    {
        QuizHistoryCardResponse card;
        card.cardType = type;
        card.quality = rating;
        card.snapshot = std::move(snapshot);
        card.word.id = u"past"_s;
        return card;
    }
    static QuizSessionState session(QuizCardKind kind)
    {
        return {.cards = {card(u"食べる"_s, kind)}, .studyDay = StudyDay{.date = u"2026-03-10"_s}};
    }
    static const inline ReviewSnapshot wrongExample{.example = ExampleSnapshot{.answer = u"食べる"_s,
                                                                               .choices = {u"食べる"_s, u"泳ぐ"_s},
                                                                               .maskTarget = u"食べ"_s,
                                                                               .picked = u"泳ぐ"_s,
                                                                               .sentence = u"文。"_s}};

private Q_SLOTS:
    void aCardBeforeAndAfterItsAnswer()
    {
        QuizSessionState state = session(QuizCardKind::example);
        const ExampleCardSnapshot shown{.sentence = u"パンを食べます。"_s,
                                        .meaning = u"빵을 먹습니다."_s,
                                        .answer = u"食べ"_s,
                                        .distractors = {{u"泳ぐ"_s, u"헤엄치다"_s}}};
        auto scope = *buildQuizAskAiScope(state);
        QCOMPARE(scope.sessionId, u"quiz"_s);
        QCOMPARE(scope.wordId, u"id-食べる"_s);
        QCOMPARE(scope.date, u"2026-03-10"_s);
        QVERIFY(!scope.answered && !scope.answer && !scope.rating && !scope.summary);
        QCOMPARE(scope.snapshot, QuizCardSnapshot(shown));
        for (const auto &[picked, isCorrect] : {std::pair(u"食べる"_s, true), std::pair(u"泳ぐ"_s, false)}) {
            state.selectedTerm = picked;
            scope = *buildQuizAskAiScope(state);
            QVERIFY(scope.answered);
            QCOMPARE(scope.answer, (QuizCardAnswer{picked, isCorrect}));
        }
        // Looking back at it while the next card is being answered.
        state.cards << card(u"書く"_s, QuizCardKind::example);
        state.ratings = {{0, ReviewRating::again}};
        state.answers = {{0, wrongExample}};
        state.selectedTerm = u"書く"_s;
        scope = *buildQuizAskAiScope(state);
        QCOMPARE(scope.answer, (QuizCardAnswer{u"泳ぐ"_s, false}));
        QCOMPARE(scope.rating, 1);
    }

    void wordsAndWriting()
    {
        QuizSessionState state = session(QuizCardKind::word);
        state.ratings = {{0, ReviewRating::hard}};
        auto scope = *buildQuizAskAiScope(state);
        QVERIFY(scope.answered && !scope.answer);
        QCOMPARE(scope.rating, 2);
        QCOMPARE(scope.snapshot, QuizCardSnapshot(WordCardSnapshot{}));
        state = session(QuizCardKind::writing);
        state.writingVerdict = WritingVerdict{{}, true};
        scope = *buildQuizAskAiScope(state);
        QCOMPARE(scope.answer, (QuizCardAnswer{{}, true}));
        QCOMPARE(scope.snapshot, QuizCardSnapshot(WritingCardSnapshot{}));
    }

    void cardsOfEarlierToday()
    {
        const auto seen = [](const QuizHistoryCardResponse &card) {
            QuizSessionState state = session(QuizCardKind::word);
            state.priorCards = {card};
            return *buildQuizAskAiScope(state.atPrior(0));
        };
        const auto recorded = seen(past(u"example"_s, 3, wrongExample));
        QCOMPARE(recorded.wordId, u"past"_s);
        QCOMPARE(recorded.rating, 3);
        QVERIFY(recorded.answered);
        QCOMPARE(recorded.answer, (QuizCardAnswer{u"泳ぐ"_s, false}));
        QCOMPARE(recorded.snapshot, QuizCardSnapshot(ExampleCardSnapshot{
                                        .sentence = u"文。"_s, .answer = u"食べ"_s, .distractors = {{u"泳ぐ"_s}}}));
        QCOMPARE(seen(past(u"example"_s, 3)).snapshot, QuizCardSnapshot(UnrecordedExampleCardSnapshot{}));
        QCOMPARE(seen(past(u"writing"_s, 3)).snapshot, QuizCardSnapshot(WritingCardSnapshot{}));
        QCOMPARE(seen(past(u"word"_s, 3)).snapshot, QuizCardSnapshot(WordCardSnapshot{}));
        QCOMPARE(seen(past(u"hologram"_s, 3)).snapshot, QuizCardSnapshot(UnknownQuizCardSnapshot{}));
    }

    void theWholeSession()
    {
        QuizSessionState state = session(QuizCardKind::example);
        state.cards << card(u"書く"_s, QuizCardKind::word);
        state.priorCards = {past(u"word"_s, 1)};
        state.ratings = {{0, ReviewRating::good}, {1, ReviewRating::again}};
        state.answers = {{0, wrongExample}};
        const auto scope = *buildQuizAskAiScope(state.at(2));
        QVERIFY(!scope.answered && !scope.wordId && !scope.snapshot);
        QCOMPARE(scope.summary->total, 3);
        QCOMPARE(scope.summary->correct, 1); // by the rating, though the choice was wrong
        QCOMPARE(scope.summary->misses.size(), 2);
        QCOMPARE(scope.summary->misses[1].term, u"書く"_s);
        QCOMPARE(scope.summary->outcomeCounts, (std::array<int, 4>{0, 1, 2, 0}));
        QCOMPARE(scope.summary->date, u"2026-03-10"_s);
    }

    void daysWithoutCards()
    {
        QuizSessionState state;
        QVERIFY(!buildQuizAskAiScope(state));
        state.dailyGoalReached = true;
        QVERIFY(!buildQuizAskAiScope(state)->summary);
        state.priorCards = {past(u"word"_s, 4)};
        QCOMPARE(buildQuizAskAiScope(state)->summary->total, 1);
    }
};

QTEST_GUILESS_MAIN(QuizAskAiTest)
#include "quiz_ask_ai_test.moc"
