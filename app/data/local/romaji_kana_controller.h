#pragma once
#include "platform/state/provider.h"
#include "platform/state/reply.h"

// Whether the dictionary search turns romaji into kana while the interface is English.
class RomajiKanaController : public Notifier<bool>
{
    Q_OBJECT
public:
    bool build() override;
    Q_INVOKABLE Reply setEnabled(bool enabled) { return store(enabled); }

private:
    Task<> store(bool enabled);
};
extern const NotifierProvider<RomajiKanaController> romajiKanaProvider;

// Always on in the Korean interface, where Latin letters mean nothing else.
extern const Provider<bool> romajiKanaEnabledProvider;
