#include "app/domain/listening/listen_replay.h"

static std::optional<ExampleSentence> exampleAskedFor(const QuizHistoryCardResponse &card, qsizetype position)
{
    const QString sentence = card.snapshot && card.snapshot->example ? card.snapshot->example->sentence : QString();
    if (sentence.trimmed().isEmpty())
        return {};
    return ExampleSentence{.id = u"quiz-history-%1"_s.arg(position), .sentence = sentence};
}

QList<ListenCard> listenCardsOf(const QList<QuizHistoryCardResponse> &cards)
{
    QList<ListenCard> heard;
    for (qsizetype i = 0; i < cards.size(); ++i)
        heard.append({cards[i].word, exampleAskedFor(cards[i], i)});
    return heard;
}

ListenReplay buildHistoryListenReplay(const QList<QuizHistoryCardResponse> &cards)
{
    return ListenReplay(listenCardsOf(cards));
}
