#include "app/ui/basics/drills.h"

#include "app/domain/basics/romaji_input_quiz.h"
#include "app/domain/quiz/random.h"

void DrillNotifier::select(const QString &answer)
{
    DrillState drill = state();
    drill.select(answer);
    setState(drill);
}

void DrillNotifier::next()
{
    DrillState drill = state();
    drill.next();
    setState(drill);
}

void DrillNotifier::previous()
{
    DrillState drill = state();
    drill.previous();
    setState(drill);
}

QList<DrillQuestion> KanaQuizNotifier::newQuestions() { return buildKanaQuiz(*ref.read(quizRandomProvider), m_scope); }

QList<DrillQuestion> RomajiInputQuizNotifier::newQuestions()
{
    return buildRomajiInputQuiz(*ref.read(quizRandomProvider));
}

constinit const NotifierProvider<KanaQuizNotifier, KanaQuizScope> kanaQuizProvider{Life::Watched};
constinit const NotifierProvider<RomajiInputQuizNotifier> romajiInputQuizProvider{Life::Watched};
