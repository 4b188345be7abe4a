#include "app/ui/quiz/session/quiz_ask_ai.h"

static const auto todaysSession = u"quiz"_s;

static std::optional<QString> dateOf(const QuizSessionState &session)
{
    return session.studyDay ? std::optional(session.studyDay->date) : std::nullopt;
}

static std::optional<QString> ifAny(const QString &text) { return text.isEmpty() ? std::nullopt : std::optional(text); }

QuizCardSnapshot buildQuizCardSnapshot(const QuizCard &card)
{
    if (card.kind == QuizCardKind::writing)
        return WritingCardSnapshot{};
    if (card.kind == QuizCardKind::word || !card.question)
        return WordCardSnapshot{};
    const ExampleQuizCard &question = *card.question;
    ExampleCardSnapshot snapshot{.sentence = question.sentence.sentence,
                                 .reading = ifAny(question.sentence.reading),
                                 .meaning = ifAny(question.sentence.meaning),
                                 .answer = question.maskTarget};
    for (const ExampleChoice &choice : question.distractors)
        snapshot.distractors.append({choice.term, choice.meaning});
    return snapshot;
}

static QuizCardSnapshot snapshotOf(const QuizHistoryCardResponse &card)
{
    if (card.snapshot && card.snapshot->example) {
        const ExampleSnapshot &example = *card.snapshot->example;
        ExampleCardSnapshot snapshot{.sentence = example.sentence, .answer = example.maskTarget};
        for (const QString &choice : example.choices) {
            if (choice != example.answer)
                snapshot.distractors.append({choice});
        }
        return snapshot;
    }
    const QString kind = quizReviewOutcome(card.cardType, card.snapshot).kind;
    if (kind == u"writing")
        return WritingCardSnapshot{};
    if (kind == u"example")
        return UnrecordedExampleCardSnapshot{};
    return kind == u"word" ? QuizCardSnapshot(WordCardSnapshot{}) : UnknownQuizCardSnapshot{};
}

static std::optional<ReviewSnapshot> answerOnScreen(const QuizSessionState &session)
{
    if (session.currentRating())
        return session.answers.contains(session.index) ? std::optional(session.answers[session.index]) : std::nullopt;
    return session.hasAnswer() ? session.snapshot() : std::nullopt;
}

std::optional<QuizScope> buildQuizAskAiScope(const QuizSessionState &session)
{
    if (session.cards.isEmpty() && !session.dailyGoalReached)
        return {};
    QuizScope scope{.sessionId = todaysSession, .date = dateOf(session)};
    const auto take = [&](const WordResponse &word) {
        scope.wordId = word.id;
        scope.term = word.term;
        scope.reading = word.reading;
    };
    if (session.viewingPriorIndex) {
        const QuizHistoryCardResponse card = session.priorCards.value(*session.viewingPriorIndex);
        take(card.word);
        scope.rating = card.quality;
        scope.answered = true;
        scope.answer = recordedAnswer(card.cardType, card.snapshot);
        scope.snapshot = snapshotOf(card);
    } else if (const QuizCard *card = session.current()) {
        take(card->word());
        if (const int rating = session.currentRating())
            scope.rating = rating;
        scope.answered = session.canAskAi();
        scope.answer = recordedAnswer(card->cardType(), answerOnScreen(session));
        scope.snapshot = buildQuizCardSnapshot(*card);
    } else if (!session.cards.isEmpty() || !session.priorCards.isEmpty()) {
        scope.summary = buildQuizSessionSummary(session);
    }
    return scope;
}

QuizSessionSummary buildQuizSessionSummary(const QuizSessionState &session)
{
    QList<QuizMiss> cards;
    for (const QuizHistoryCardResponse &card : session.priorCards)
        cards.append(quizHistorySummaryCard(card));
    for (const auto &[index, rating] : session.ratings.asKeyValueRange()) {
        const QuizCard &card = session.cards[index];
        const auto answer = session.answers.constFind(index);
        cards.append(quizSummaryCard(card.word(), card.cardType(), int(rating),
                                     answer == session.answers.cend() ? std::nullopt : std::optional(*answer)));
    }
    return summarizeQuizOutcomes(cards, dateOf(session));
}

QVariant QuizScopes::ofSession(const QVariant &session)
{
    const auto scope = buildQuizAskAiScope(session.value<QuizSessionState>());
    return scope ? QVariant::fromValue(chatScope(*scope)) : QVariant();
}

QVariant QuizScopes::ofPastDay(const QVariant &day)
{
    const QuizSessionSummary summary = quizSessionSummary(day.value<QuizHistoryDetailResponse>());
    return QVariant::fromValue(chatScope(QuizScope{.sessionId = todaysSession, .summary = summary}));
}
