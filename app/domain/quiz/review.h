#pragma once
#include "api/study.h"
#include "app/domain/quiz/fsrs.h"

// What rating a card of the deck means for the backend. Whoever sends it gives it its review identifier and
// study date. `cardType` is "word", "example" or "writing".
RecordReviewRequest buildReview(const DueCard &card, const QString &cardType, ReviewRating rating,
                                const DateTime &moment, std::optional<ReviewSnapshot> snapshot = {});
