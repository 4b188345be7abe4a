#include "app/data/local/survey_dismissal_store.h"

#include "app/data/local/stores.h"
#include "app/domain/survey/survey.h"

constinit const Provider<std::shared_ptr<SurveyDismissalStore>> surveyDismissalStoreProvider{[](Ref ref) {
    return std::make_shared<SurveyDismissalStore>(ref.watch(preferenceStoreProvider), ref.watch(clockProvider));
}};

static QString keyOf(int milestone) { return u"tamiro.survey.dismissed.%1"_s.arg(milestone); }

SurveyDismissalStore::SurveyDismissalStore(std::shared_ptr<PreferenceStore> preferences, Clock clock)
    : m_preferences(std::move(preferences)), m_clock(std::move(clock))
{}

bool SurveyDismissalStore::isSuppressed(int milestone) const
{
    const auto dismissed = DateTime::fromText(m_preferences->read<QString>(keyOf(milestone)).value_or(QString()));
    return dismissed && isPutOff(*dismissed, m_clock());
}

// In local time, without a zone.
Task<> SurveyDismissalStore::dismiss(int milestone)
{
    return m_preferences->write(keyOf(milestone), DateTime(m_clock().toQDateTime().toLocalTime()).toText());
}
