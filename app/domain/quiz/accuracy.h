#pragma once

// How often each rating was given.
struct RatingCounts
{
    int again = 0;
    int hard = 0;
    int good = 0;
    int easy = 0;
    int mastered = 0;
};

// In whole percent: again counts 0, hard 20, good 50, easy 80 and mastered 100. Without a rating it is 100.
constexpr int computeWeightedAccuracy(const RatingCounts &counts)
{
    const int total = counts.again + counts.hard + counts.good + counts.easy + counts.mastered;
    const int sum = counts.hard * 20 + counts.good * 50 + counts.easy * 80 + counts.mastered * 100;
    return total == 0 ? 100 : (2 * sum + total) / (2 * total); // halves go up
}
