#include "app/ui/quiz/session/quiz_session_state.h"

#include "api/in_qml.h"

bool QuizSessionState::answeredCorrectly() const
{
    return isCurrent(QuizCardKind::example) && revealed && selectedTerm == current()->question->target.term;
}

// Not before the learner has given an answer of his own.
bool QuizSessionState::canAskAi() const
{
    return isReviewingAnswered() || isComplete() || !selectedTerm.isEmpty() || writingVerdict;
}

bool QuizSessionState::canCorrectWordRating() const
{
    return !viewingPriorIndex && isCurrent(QuizCardKind::word) && currentRating() && editableWordIndex == index;
}

bool QuizSessionState::isTimed() const
{
    return timeLimitSeconds > 0 && !isReviewingAnswered() &&
           (isCurrent(QuizCardKind::word) || (isCurrent(QuizCardKind::example) && selectedTerm.isEmpty()));
}

int QuizSessionState::dayPosition() const
{
    const int place = viewingPriorIndex ? *viewingPriorIndex : doneToday + index;
    return std::clamp(place + 1, 1, std::max(dayTotal(), 1));
}

std::optional<ReviewSnapshot> QuizSessionState::snapshot() const
{
    if (isCurrent(QuizCardKind::writing)) {
        const bool isCorrect = writingVerdict && writingVerdict->correct;
        const auto recognized = writingVerdict ? std::optional(writingVerdict->recognized) : std::nullopt;
        return ReviewSnapshot{.writing = WritingSnapshot{current()->word().term, isCorrect, recognized}};
    }
    if (!isCurrent(QuizCardKind::example))
        return {};
    const ExampleQuizCard &card = *current()->question;
    QStringList choices;
    for (const ExampleChoice &choice : card.choices)
        choices << choice.term;
    return ReviewSnapshot{
        .example = ExampleSnapshot{.answer = card.target.term,
                                   .choices = choices,
                                   .maskTarget = card.maskTarget,
                                   .picked = selectedTerm.isEmpty() ? std::nullopt : std::optional(selectedTerm),
                                   .sentence = card.sentence.sentence}};
}

QuizSessionState QuizSessionState::at(int newIndex) const
{
    QuizSessionState next = *this;
    next.index = newIndex;
    next.viewingPriorIndex.reset();
    next.revealed = next.currentRating();
    next.selectedTerm.clear();
    next.writingVerdict.reset();
    return next;
}

QuizSessionState QuizSessionState::atPrior(int priorIndex) const
{
    QuizSessionState next = at(index);
    next.viewingPriorIndex = priorIndex;
    next.revealed = true;
    return next;
}

QVariant QuizSessionState::currentInQml() const { return current() ? QVariant::fromValue(*current()) : QVariant(); }

QVariant QuizSessionState::currentPriorInQml() const
{
    return viewingPriorIndex ? QVariant::fromValue(priorCards.value(*viewingPriorIndex)) : QVariant();
}

QVariant QuizSessionState::answerInQml() const
{
    return answers.contains(index) ? QVariant::fromValue(answers.value(index)) : QVariant();
}

QVariant QuizSessionState::writingVerdictInQml() const { return inQml(writingVerdict); }
QVariant QuizSessionState::todayStatsInQml() const { return inQml(todayStats); }
