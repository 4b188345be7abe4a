#include "app/domain/quiz/card_mix.h"

#include "app/domain/quiz/random.h"

namespace {
struct Portion
{
    QuizCardKind kind;
    int share;
    int cards = 0;
    int remainder = 0; // what rounding down left of a card, in parts of the sum of the shares
};
} // namespace

QList<QuizCardKind> allocateCardKinds(const CardShares &shares, int count, QRandomGenerator &random)
{
    if (count < 1)
        return {};
    const int example = std::clamp(shares.example, 0, 100);
    const int writing = std::clamp(shares.writing, 0, 100);
    QList<Portion> portions{{QuizCardKind::word, std::max(100 - example - writing, 0)},
                            {QuizCardKind::example, example},
                            {QuizCardKind::writing, writing}};
    portions.removeIf([](const Portion &portion) { return portion.share == 0; });
    int total = 0;
    for (const auto &portion : portions)
        total += portion.share;

    int left = count;
    for (auto &portion : portions) {
        portion.cards = count * portion.share / total;
        portion.remainder = count * portion.share % total;
        left -= portion.cards;
    }
    shuffleInPlace(portions, random); // chance decides between equal remainders
    std::sort(portions.begin(), portions.end(),
              [](const Portion &a, const Portion &b) { return a.remainder > b.remainder; });
    for (auto portion = portions.begin(); left > 0; ++portion, --left) // fewer are left than there are kinds
        ++portion->cards;

    std::sort(portions.begin(), portions.end(), [](const Portion &a, const Portion &b) { return a.kind < b.kind; });
    QList<QuizCardKind> kinds;
    for (const auto &portion : portions)
        kinds.append(QList<QuizCardKind>(portion.cards, portion.kind));
    shuffleInPlace(kinds, random);
    return kinds;
}

QMap<QuizCardKind, int> previewCardMix(const CardShares &shares, int count)
{
    QRandomGenerator random(0);
    QMap<QuizCardKind, int> mix;
    for (const auto kind : allocateCardKinds(shares, count, random))
        ++mix[kind];
    return mix;
}
