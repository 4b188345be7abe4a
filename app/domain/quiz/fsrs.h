#pragma once
#include "api/date_time.h"

// How well a card was recalled; the numbers are the backend's.
enum class ReviewRating { again = 1, hard, good, easy };

// What is known of the learner's memory of a word.
struct StudyProgress
{
    enum CardState { New, Learning, Review, Relearning }; // the backend's numbers

    DateTime nextReview;
    int reviewCount = 0;
    std::optional<DateTime> lastReviewedAt;
    double stability = 0;  // days until the chance of recalling it has fallen to 90 %
    double difficulty = 0; // 1 to 10
    int elapsedDays = 0;   // between the two latest reviews
    int scheduledDays = 0; // from the latest review to the next
    int learningSteps = 0; // the present step of learning or relearning
    int lapses = 0;        // how often it was forgotten after it had been learnt
    int cardState = New;

    bool operator==(const StudyProgress &) const = default;
};

// The progress after a rating, by FSRS-6 with its published weights.
StudyProgress reviewCard(const StudyProgress &progress, ReviewRating rating, const DateTime &moment);
