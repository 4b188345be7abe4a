#include "app/ui/quiz/listening/quiz_listen_replay.h"

static std::optional<ExampleSentence> exampleOn(const QuizCard &card)
{
    if (card.kind == QuizCardKind::example && card.question)
        return card.question->sentence;
    if (card.kind == QuizCardKind::word && !card.examples.isEmpty())
        return card.examples.first();
    return {};
}

ListenReplay buildQuizListenReplay(const QuizSessionState &session)
{
    if (!session.isComplete() && !session.dailyGoalReached)
        return {};
    QList<ListenCard> cards = listenCardsOf(session.priorCards);
    for (const QuizCard &card : session.cards)
        cards.append({card.word(), exampleOn(card)});
    return ListenReplay(cards);
}
