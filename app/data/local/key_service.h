#pragma once
#include "platform/state/provider.h"

// Whether the system turned out to have no key service: sessions and keys are gone once the program ends. Screens where
// somebody signs in or gives a key say so.
class KeyServiceMissing : public Notifier<bool>
{
    Q_OBJECT
public:
    bool build() override { return false; }
    void tell() { setState(true); }
};
extern const NotifierProvider<KeyServiceMissing> keyServiceMissingProvider;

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
