#pragma once
#include "platform/state/provider.h"
#include "platform/state/reply.h"

class KeepScreenOnController : public Notifier<bool>
{
    Q_OBJECT
public:
    bool build() override;
    Q_INVOKABLE Reply setEnabled(bool enabled) { return store(enabled); }

private:
    Task<> store(bool enabled);
};
extern const NotifierProvider<KeepScreenOnController> keepScreenOnProvider;

extern const Provider<bool> screenShouldStayAwakeProvider;

// The display follows the setting for as long as the returned handle lives.
[[nodiscard]] std::shared_ptr<void> watchKeepScreenOn(ProviderContainer &container);
