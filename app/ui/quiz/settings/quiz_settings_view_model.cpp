#include "app/ui/quiz/settings/quiz_settings_view_model.h"

#include "app/data/auth/user_work.h"
#include "app/data/local/error_log.h"
#include "app/data/repositories/study_repository.h"
#include "app/native/notifications/push_token_service.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

using namespace QuizSettingsSaveResult;

Task<QuizSettingsResponse> QuizSettingsViewModel::build() { return ref.watch(studyRepositoryProvider)->getSettings(); }

Task<Result> QuizSettingsViewModel::allowReminders() const
{
    const UserWork work = ref.read(userWorkProvider);
    const auto notifications = ref.read(pushTokenServiceProvider);
    if (!notifications)
        co_return RegistrationFailed;
    if (!co_await notifications->requestPermission())
        co_return PermissionDenied;
    work.require();
    co_return co_await notifications->registerToken() ? Saved : RegistrationFailed;
}

Task<Result> QuizSettingsViewModel::save(UpdateQuizSettingsRequest changes)
{
    const UserWork work = ref.read(userWorkProvider);
    const auto study = ref.read(studyRepositoryProvider);
    const auto notifications = ref.read(pushTokenServiceProvider);
    const auto log = ref.read(errorLogProvider);
    const bool switchesOff = changes.notificationEnabled == false;
    const Result result = changes.notificationEnabled == true ? co_await allowReminders() : Saved;
    work.require();
    if (result != Saved) {
        changes.notificationEnabled.reset();
        if (changes == UpdateQuizSettingsRequest())
            co_return result;
    }
    try {
        const QuizSettingsResponse saved = co_await study->updateSettings(changes);
        if (const auto present = state().value; present && present->userId == saved.userId)
            setData(saved);
    } catch (const std::exception &) {
        log->record(std::current_exception()).detach();
        co_return SaveFailed;
    }
    if (switchesOff && notifications && work.goesOn())
        co_await notifications->unregisterToken();
    co_return result;
}

bool QuizSettingsViewModel::canRemind() const { return ref.read(pushTokenServiceProvider) != nullptr; }

QString QuizSettingsViewModel::dayStartHere(const QVariant &choice) const
{
    return choice.value<QuizSettingsChoice>().dayStartHere(ref.read(clockProvider)());
}

QuizSettingsChoice QuizSettingsViewModel::stored() const
{
    return QuizSettingsChoice::of(state().value.value_or(QuizSettingsResponse()));
}

bool QuizSettingsViewModel::differs(const QVariant &choice) const
{
    const auto settings = state().value;
    return settings && choice.value<QuizSettingsChoice>().changesTo(*settings) != UpdateQuizSettingsRequest();
}

Reply QuizSettingsViewModel::saveChoice(const QVariant &choice)
{
    return saveAndTell(choice.value<QuizSettingsChoice>().changesTo(state().value.value()));
}

static QString textOfResult(Result result)
{
    switch (result) {
    case Saved:
        return textOf("settings.quiz.saved");
    case PermissionDenied:
        return textOf("settings.quiz.notificationDenied");
    case RegistrationFailed:
        return textOf("settings.quiz.notificationRegisterFailed");
    case SaveFailed:
        break;
    }
    return textOf("settings.quiz.saveFailed");
}

Task<Result> QuizSettingsViewModel::saveAndTell(UpdateQuizSettingsRequest changes)
{
    const auto overlays = ref.read(overlaysProvider);
    const Result result = co_await save(std::move(changes));
    overlays->showTamiroNotice(textOfResult(result));
    co_return result;
}

constinit const NotifierProvider<QuizSettingsViewModel> quizSettingsViewModelProvider{Life::Watched};
