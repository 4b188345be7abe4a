#include "app/domain/quiz/selection.h"

#include <numeric>

SessionBudget computeSessionBudget(int sessionSize, int newToday, int reviewsToday)
{
    return {std::max(sessionSize - newToday - reviewsToday, 0)};
}

int reserveNewSlots(int limit, const NewCardMix &mix, int dueCount)
{
    if (limit <= 1 || (!mix.manual && dueCount < limit))
        return 0;
    return std::clamp(limit * mix.ratio / 100, 1, limit - 1);
}

QList<DueCard> selectCandidates(const SessionBudget &budget, const NewCardMix &mix, const QList<DueCard> &due,
                                const QList<DueCard> &newCards, const DateTime &now, QRandomGenerator &random)
{
    const int dueCount = int(due.size());
    const int reserved = reserveNewSlots(budget.dueLimit(), mix, dueCount);
    const auto chosenNew = newCards.mid(0, std::max(reserved, std::max(budget.cards - dueCount, 0)));
    const int placesForDue = std::max(budget.cards - int(chosenNew.size()), 0);
    return selectDueWords(due, dueCount, now, random).mid(0, placesForDue) + chosenNew;
}

double overdueFactor(const DateTime &nextReview, const DateTime &now)
{
    constexpr double millisecondsOfDay = 86'400'000;
    const qint64 overdue = (now.microsecondsSinceEpoch() - nextReview.microsecondsSinceEpoch()) / 1000;
    const double days = double(overdue) / millisecondsOfDay;
    return days < 0 ? 0.8 : days <= 3 ? 1.0 : days <= 7 ? 1.2 : 1.5;
}

QList<DueCard> selectDueWords(const QList<DueCard> &cards, int count, const DateTime &now, QRandomGenerator &random)
{
    QList<double> scores;
    for (const auto &card : cards)
        scores << overdueFactor(card.progress.nextReview, now) * (0.85 + 0.3 * random.generateDouble());
    QList<DueCard> selected;
    for (const int position : detail::drawBest(scores, count, random))
        selected << cards.at(position);
    return selected;
}

QList<int> detail::drawBest(const QList<double> &scores, int count, QRandomGenerator &random)
{
    QList<int> positions(scores.size());
    std::iota(positions.begin(), positions.end(), 0);
    const auto selected = positions.begin() + std::clamp<qsizetype>(count, 0, positions.size());
    std::partial_sort(positions.begin(), selected, positions.end(),
                      [&](int a, int b) { return scores[a] > scores[b]; });
    positions.erase(selected, positions.end());
    shuffleInPlace(positions, random);
    return positions;
}
