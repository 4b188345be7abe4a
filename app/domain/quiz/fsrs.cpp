#include "app/domain/quiz/fsrs.h"

#include <array>
#include <cmath>
#include <span>

namespace {

constexpr std::array w{0.212,  1.2931, 2.3065, 8.2956, 6.4133, 0.8334, 3.0194, 0.001,  1.8722, 0.1666, 0.796,
                       1.4835, 0.0614, 0.2629, 1.6483, 0.6014, 1.8729, 0.5425, 0.0912, 0.0658, 0.1542};
static_assert(w.size() == 21);

constexpr int longestInterval = 36'500; // days
constexpr double leastStability = 0.001;

constexpr qint64 minute = 60'000'000; // in microseconds
constexpr qint64 day = 24 * 60 * minute;
constexpr std::array learningSteps{1 * minute, 10 * minute};
constexpr std::array relearningSteps{10 * minute};

struct Memory
{
    double stability;
    double difficulty;
};

double firstDifficulty(int rating) { return w[4] - std::exp(w[5] * (rating - 1)) + 1; }

Memory firstMemory(int rating) { return {w[size_t(rating - 1)], std::clamp(firstDifficulty(rating), 1.0, 10.0)}; }

double nextDifficulty(double difficulty, int rating)
{
    static const double easiest = firstDifficulty(4);
    const double moved = difficulty - w[6] * (rating - 3) * (10 - difficulty) / 9;
    return std::clamp(w[7] * easiest + (1 - w[7]) * moved, 1.0, 10.0);
}

// Another look at the card on the same day.
double stabilityAfterRepetition(double stability, int rating)
{
    const double factor = std::exp(w[17] * (rating - 3 + w[18])) * std::pow(stability, -w[19]);
    return stability * (rating >= 3 ? std::max(factor, 1.0) : factor);
}

// The chance of recalling the card after so many days.
double recall(double stability, int days)
{
    static const double decline = std::pow(0.9, -1 / w[20]) - 1;
    return std::pow(1 + decline * days / stability, -w[20]);
}

double stabilityAfterSuccess(const Memory &memory, int rating, int days)
{
    static const double growth = std::exp(w[8]);
    const double ease = rating == 2 ? w[15] : rating == 4 ? w[16] : 1;
    return memory.stability * (1 + growth * (11 - memory.difficulty) * std::pow(memory.stability, -w[9]) *
                                       std::expm1(w[10] * (1 - recall(memory.stability, days))) * ease);
}

double stabilityAfterLapse(const Memory &memory, int days)
{
    static const double leastLoss = std::exp(w[17] * w[18]);
    const double left = w[11] * std::pow(memory.difficulty, -w[12]) * (std::pow(memory.stability + 1, w[13]) - 1) *
                        std::exp(w[14] * (1 - recall(memory.stability, days)));
    return std::min(left, memory.stability / leastLoss);
}

Memory nextMemory(const Memory &memory, int rating, int days)
{
    const double stability = days < 1      ? stabilityAfterRepetition(memory.stability, rating)
                             : rating == 1 ? stabilityAfterLapse(memory, days)
                                           : stabilityAfterSuccess(memory, rating, days);
    return {std::max(stability, leastStability), nextDifficulty(memory.difficulty, rating)};
}

// Where the card stands after a rating, and how long it rests there.
struct Place
{
    int cardState;
    int step;
    qint64 rest;
};

Place placeInReview(double stability)
{
    // Stability is the time at which 90 % are recalled, which is also the share we aim for.
    const auto days = std::clamp<qint64>(std::llround(stability), 1, longestInterval);
    return {StudyProgress::Review, 0, days * day};
}

Place placeInSteps(int cardState, std::span<const qint64> steps, int step, ReviewRating rating, double stability)
{
    const int last = int(steps.size()) - 1;
    step = std::clamp(step, 0, last);
    switch (rating) {
    case ReviewRating::again:
        return {cardState, 0, steps[0]};
    case ReviewRating::hard: {
        const qint64 firstRest = last > 0 ? (steps[0] + steps[1]) / 2 : steps[0] * 3 / 2;
        return {cardState, step, step == 0 ? firstRest : steps[size_t(step)]};
    }
    case ReviewRating::good:
        if (step < last)
            return {cardState, step + 1, steps[size_t(step) + 1]};
        break;
    case ReviewRating::easy:
        break;
    }
    return placeInReview(stability);
}

Place nextPlace(const StudyProgress &progress, ReviewRating rating, double stability)
{
    switch (progress.cardState) {
    case StudyProgress::Review:
        return rating == ReviewRating::again ? Place{StudyProgress::Relearning, 0, relearningSteps[0]}
                                             : placeInReview(stability);
    case StudyProgress::Relearning:
        return placeInSteps(StudyProgress::Relearning, relearningSteps, progress.learningSteps, rating, stability);
    default:
        return placeInSteps(StudyProgress::Learning, learningSteps, progress.learningSteps, rating, stability);
    }
}

} // namespace

StudyProgress reviewCard(const StudyProgress &progress, ReviewRating rating, const DateTime &moment)
{
    const qint64 now = moment.microsecondsSinceEpoch();
    const qint64 since = progress.lastReviewedAt ? now - progress.lastReviewedAt->microsecondsSinceEpoch() : 0;
    const int elapsedDays = int(std::max<qint64>(since / day, 0));

    const Memory before{std::max(progress.stability, leastStability), std::clamp(progress.difficulty, 1.0, 10.0)};
    const Memory memory = progress.cardState == StudyProgress::New ? firstMemory(int(rating))
                                                                   : nextMemory(before, int(rating), elapsedDays);
    const Place place = nextPlace(progress, rating, memory.stability);
    const bool lapsed = progress.cardState == StudyProgress::Review && rating == ReviewRating::again;
    return {
        .nextReview = DateTime::fromMicrosecondsSinceEpoch(now + place.rest),
        .reviewCount = progress.reviewCount,
        .lastReviewedAt = DateTime::fromMicrosecondsSinceEpoch(now),
        .stability = memory.stability,
        .difficulty = memory.difficulty,
        .elapsedDays = elapsedDays,
        .scheduledDays = int(place.rest / day),
        .learningSteps = place.step,
        .lapses = progress.lapses + (lapsed ? 1 : 0),
        .cardState = place.cardState,
    };
}
