#pragma once
#include "platform/state/provider.h"

class PreferenceStore;

// Whether the signed-in user has been welcomed on this machine.
class OnboardingSeenController : public Notifier<bool>
{
    Q_OBJECT
public:
    bool build() override;
    // Holds at once. What cannot be written down holds for this run.
    Task<> markSeen();
};
extern const NotifierProvider<OnboardingSeenController> onboardingSeenProvider;

// For an account that is gone.
Task<> forgetWelcomeOf(const QString &userId, PreferenceStore &preferences);
