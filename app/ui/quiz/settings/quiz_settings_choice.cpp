#include "app/ui/quiz/settings/quiz_settings_choice.h"

#include "app/domain/quiz/study_day.h"

#include <QMetaProperty>
#include <QSet>

QuizSettingsChoice QuizSettingsChoice::of(const QuizSettingsResponse &stored)
{
    return {
        .sessionSize = int(stored.sessionSize),
        .notificationHour = int(stored.notificationHour),
        .notificationMinute = int(stored.notificationMinute),
        .newCardRatio = stored.newMixMode == QLatin1String("auto") ? automatic : int(stored.newCardRatio),
        .exampleShare = int(stored.exampleQuizRatio),
        .writingShare = int(stored.writingQuizRatio),
        .wordbookIds = stored.wordbookIds,
        .jlptLevel = int(stored.jlptFilter.value_or(0)),
        .notificationEnabled = stored.notificationEnabled,
        .followUpHours = int(stored.followUpHours),
        .newCardOrder = stored.newCardOrder,
        .timeLimitSeconds = int(stored.timeLimitSeconds),
        .leechThreshold = int(stored.leechThreshold),
    };
}

QuizSettingsChoice QuizSettingsChoice::with(const QVariantMap &changes) const
{
    QuizSettingsChoice changed = *this;
    for (auto change = changes.begin(); change != changes.end(); ++change) {
        const int property = staticMetaObject.indexOfProperty(change.key().toUtf8());
        Q_ASSERT(property >= 0);
        staticMetaObject.property(property).writeOnGadget(&changed, change.value());
    }
    return changed;
}

QString QuizSettingsChoice::dayStartHere(const DateTime &now) const
{
    const auto rest = restOfStudyDay(now, notificationHour * 60 + notificationMinute);
    return now.toQDateTime().addMSecs(rest.count()).toLocalTime().toString(u"HH:mm"_s);
}

template <typename Stored, typename Chosen>
static std::optional<Stored> changed(const Stored &stored, const Chosen &chosen)
{
    return stored == chosen ? std::nullopt : std::optional<Stored>(chosen);
}

UpdateQuizSettingsRequest QuizSettingsChoice::changesTo(const QuizSettingsResponse &stored) const
{
    const bool isAutomatic = newCardRatio == automatic;
    const auto asSet = [](const QStringList &ids) { return QSet<QString>(ids.begin(), ids.end()); };
    return {
        .exampleQuizEnabled = changed(stored.exampleQuizEnabled, exampleShare > 0),
        .exampleQuizRatio = changed(stored.exampleQuizRatio, exampleShare),
        .followUpHours = changed(stored.followUpHours, followUpHours),
        .jlptFilter = changed(stored.jlptFilter.value_or(0), jlptLevel), // 0 clears it
        .leechThreshold = changed(stored.leechThreshold, leechThreshold),
        .newCardOrder = changed(stored.newCardOrder, newCardOrder),
        .newCardRatio = changed(stored.newCardRatio, isAutomatic ? 20 : newCardRatio),
        .newMixMode = changed(stored.newMixMode, isAutomatic ? u"auto"_s : u"manual"_s),
        .notificationEnabled = changed(stored.notificationEnabled, notificationEnabled),
        .notificationHour = changed(stored.notificationHour, notificationHour),
        .notificationMinute = changed(stored.notificationMinute, notificationMinute),
        .sessionSize = changed(stored.sessionSize, sessionSize),
        .timeLimitSeconds = changed(stored.timeLimitSeconds, timeLimitSeconds),
        .wordbookIds = asSet(stored.wordbookIds) == asSet(wordbookIds) ? std::nullopt : std::optional(wordbookIds),
        .writingQuizEnabled = changed(stored.writingQuizEnabled, writingShare > 0),
        .writingQuizRatio = changed(stored.writingQuizRatio, writingShare),
    };
}

int QuizSettingsChoice::cardsOf(QuizCardKind kind) const
{
    return previewCardMix({.example = exampleShare, .writing = writingShare}, sessionSize).value(kind);
}
