#pragma once
#include "platform/state/provider.h"

// How often the key service has opened only after the program had gone on without it. What tells others of a secret
// watches it: so far, there seemed to be none.
class LateOpenings : public Notifier<int>
{
    Q_OBJECT
public:
    int build() override { return 0; }
    void tell() { setState(state() + 1); }
};
extern const NotifierProvider<LateOpenings> lateOpeningsProvider;

// Whether the key service doesn't take secrets, whatever the reason: sessions and keys are gone once the program ends.
// Screens where somebody signs in or gives a key say so.
class SecretsNotKept : public Notifier<bool>
{
    Q_OBJECT
public:
    bool build() override
    {
        ref.watch(lateOpeningsProvider); // then it takes them after all
        return false;
    }
    void tell() { setState(true); }
};
extern const NotifierProvider<SecretsNotKept> secretsNotKeptProvider;
