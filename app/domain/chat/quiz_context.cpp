#include "app/domain/chat/quiz_context.h"

namespace {

QuizAnswerOutcome graded(bool correct) { return correct ? QuizAnswerOutcome::correct : QuizAnswerOutcome::incorrect; }

} // namespace

QuizReviewOutcome quizReviewOutcome(const std::optional<QString> &cardType,
                                    const std::optional<ReviewSnapshot> &snapshot)
{
    if (snapshot && snapshot->example) {
        const ExampleSnapshot &example = *snapshot->example;
        return {u"example"_s, graded(example.picked == example.answer), example.picked};
    }
    if (snapshot && snapshot->writing)
        return {u"writing"_s, graded(snapshot->writing->correct), snapshot->writing->recognized};
    if (cardType == "word"_L1)
        return {u"word"_s, QuizAnswerOutcome::selfRated};
    if (cardType == "example"_L1 || cardType == "writing"_L1)
        return {*cardType};
    return {u"unknown"_s};
}

std::optional<QuizCardAnswer> recordedAnswer(const std::optional<QString> &cardType,
                                             const std::optional<ReviewSnapshot> &snapshot)
{
    const QuizReviewOutcome review = quizReviewOutcome(cardType, snapshot);
    if (!review.isGraded())
        return {};
    return QuizCardAnswer{review.answer.value_or(QString()), review.outcome == QuizAnswerOutcome::correct};
}

QuizMiss quizSummaryCard(const WordResponse &word, const std::optional<QString> &cardType, int rating,
                         const std::optional<ReviewSnapshot> &snapshot)
{
    const QuizReviewOutcome review = quizReviewOutcome(cardType, snapshot);
    return {.outcome = review.outcome,
            .term = word.term,
            .reading = word.reading,
            .meaning = word.meaning,
            .cardType = review.kind,
            .rating = rating,
            .graded = review.isGraded(),
            .answer = review.answer};
}

QuizMiss quizHistorySummaryCard(const QuizHistoryCardResponse &card)
{
    return quizSummaryCard(card.word, card.cardType, card.quality, card.snapshot);
}

QuizSessionSummary summarizeQuizOutcomes(const QList<QuizMiss> &cards, std::optional<QString> date)
{
    QuizSessionSummary summary{.total = int(cards.size()), .date = std::move(date)};
    for (const QuizMiss &card : cards) {
        ++summary.outcomeCounts[std::size_t(card.outcome)];
        if (isCorrectRating(card.rating))
            ++summary.correct;
        else
            summary.misses.append(card);
    }
    return summary;
}

QuizSessionSummary quizSessionSummary(const QuizHistoryDetailResponse &session)
{
    QList<QuizMiss> cards;
    for (const QuizHistoryCardResponse &card : session.cards)
        cards.append(quizHistorySummaryCard(card));
    return summarizeQuizOutcomes(cards, isoDate(session.studyDate.date()));
}
