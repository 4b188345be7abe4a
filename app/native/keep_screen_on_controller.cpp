#include "app/native/keep_screen_on_controller.h"

#include "app/data/local/stores.h"
#include "app/native/tts/active_downloads.h"
#include "platform/desktop/display_awake.h"

static const QString key = QStringLiteral("settings_keep_screen_on");

constinit const NotifierProvider<KeepScreenOnController> keepScreenOnProvider{};

bool KeepScreenOnController::build() { return ref.watch(preferenceStoreProvider)->read<bool>(key).value_or(false); }

Task<> KeepScreenOnController::store(bool enabled)
{
    co_await ref.read(preferenceStoreProvider)->write(key, enabled);
    setState(enabled);
}

constinit const Provider<bool> screenShouldStayAwakeProvider{
    [](Ref ref) { return ref.watch(keepScreenOnProvider) || ref.watch(activeDownloadsProvider) > 0; }};

std::shared_ptr<void> watchKeepScreenOn(ProviderContainer &container)
{
    keepDisplayOn(container.read(screenShouldStayAwakeProvider));
    return container.listen(screenShouldStayAwakeProvider, [](bool, bool awake) { keepDisplayOn(awake); });
}
