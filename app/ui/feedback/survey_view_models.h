#pragma once
#include "api/survey.h"
#include "l10n/text_key.h"
#include "platform/state/action.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/reply.h"

// What a survey asks, for its screen.
class SurveyQuestions : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    // SurveySections as an object. Each of its `features` has a `field`, under which its rating is submitted, a `label`
    // and a `description`.
    Q_INVOKABLE static QVariantMap of(int milestone);
};

class SurveySubmitViewModel : public ActionNotifier
{
    Q_OBJECT
public:
    // `answers` has the members of SurveySubmitRequest; what is missing, undefined or blank was not answered.
    Q_INVOKABLE Reply submit(int milestone, const QVariantMap &answers);

private:
    Task<> send(int milestone, SurveySubmitRequest answers);
};
extern const NotifierProvider<SurveySubmitViewModel> surveySubmitViewModelProvider;

// The milestone whose survey is offered now, if any.
class SurveyPromptViewModel : public Notifier<std::optional<int>>
{
    Q_OBJECT
public:
    std::optional<int> build() override;

    Q_INVOKABLE Reply dismiss() { return putOff(); }

private:
    Task<> putOff();
};
extern const NotifierProvider<SurveyPromptViewModel> surveyPromptViewModelProvider;

PROVIDER_WATCHER(SurveySubmitAction, surveySubmitViewModelProvider);
PROVIDER_WATCHER(SurveyPrompt, surveyPromptViewModelProvider);
