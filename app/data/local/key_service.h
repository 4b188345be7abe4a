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
