#pragma once
#include "app/domain/clock.h"

class PreferenceStore;

// When a survey was last put off, by anybody who uses this machine.
class SurveyDismissalStore
{
public:
    SurveyDismissalStore(std::shared_ptr<PreferenceStore> preferences, Clock clock);

    bool isSuppressed(int milestone) const; // not to be offered yet
    Task<> dismiss(int milestone);

private:
    const std::shared_ptr<PreferenceStore> m_preferences;
    const Clock m_clock;
};

extern const Provider<std::shared_ptr<SurveyDismissalStore>> surveyDismissalStoreProvider;
