#include "app/domain/quiz/review.h"

static StudyProgress progressOf(const StudyProgressResponse &response)
{
    return {
        .nextReview = response.nextReview,
        .reviewCount = response.reviewCount,
        .lastReviewedAt = response.lastReviewedAt,
        .stability = response.stability,
        .difficulty = response.difficulty,
        .elapsedDays = response.elapsedDays,
        .scheduledDays = response.scheduledDays,
        .learningSteps = response.learningSteps,
        .lapses = response.lapses,
        .cardState = response.cardState,
    };
}

RecordReviewRequest buildReview(const DueCard &card, const QString &cardType, ReviewRating rating,
                                const DateTime &moment, std::optional<ReviewSnapshot> snapshot)
{
    const StudyProgress next = reviewCard(progressOf(card.progress), rating, moment);
    return {
        .cardState = next.cardState,
        .cardType = cardType,
        .difficulty = next.difficulty,
        .easeFactor = 2.5, // of an older way of scheduling; the backend still asks for it
        .elapsedDays = next.elapsedDays,
        .intervalDays = double(next.scheduledDays),
        .lapses = next.lapses,
        .learningSteps = next.learningSteps,
        .nextReview = next.nextReview,
        .quality = int(rating),
        .scheduledDays = next.scheduledDays,
        .snapshot = std::move(snapshot),
        .stability = next.stability,
        .wordId = card.word.id,
    };
}
