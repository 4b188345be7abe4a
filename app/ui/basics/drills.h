#pragma once
#include "app/domain/basics/kana_quiz.h"
#include "platform/state/provider_watcher.h"

// A drill lives as long as its screen; each visit starts a new one.
class DrillNotifier : public Notifier<DrillState>
{
    Q_OBJECT
public:
    DrillState build() override { return {.questions = newQuestions()}; }

    Q_INVOKABLE void select(const QString &answer);
    Q_INVOKABLE void next();
    Q_INVOKABLE void previous();
    Q_INVOKABLE void retry() { setState(build()); }

protected:
    virtual QList<DrillQuestion> newQuestions() = 0;
};

class KanaQuizNotifier : public DrillNotifier
{
    Q_OBJECT
public:
    explicit KanaQuizNotifier(KanaQuizScope scope) : m_scope(scope) {}

protected:
    QList<DrillQuestion> newQuestions() override;

private:
    const KanaQuizScope m_scope;
};
extern const NotifierProvider<KanaQuizNotifier, KanaQuizScope> kanaQuizProvider;

class RomajiInputQuizNotifier : public DrillNotifier
{
    Q_OBJECT
protected:
    QList<DrillQuestion> newQuestions() override;
};
extern const NotifierProvider<RomajiInputQuizNotifier> romajiInputQuizProvider;

PROVIDER_WATCHER(KanaDrill, kanaQuizProvider);
PROVIDER_WATCHER(RomajiDrill, romajiInputQuizProvider);
