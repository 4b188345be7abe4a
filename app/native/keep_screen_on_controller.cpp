#include "app/native/keep_screen_on_controller.h"

#include "app/native/tts/active_downloads.h"
#include "platform/desktop/display_awake.h"

constinit const NotifierProvider<KeepScreenOnSwitch> keepScreenOnProvider{};

constinit const Provider<bool> screenShouldStayAwakeProvider{
    [](Ref ref) { return ref.watch(keepScreenOnProvider) || ref.watch(activeDownloadsProvider) > 0; }};

std::shared_ptr<void> watchKeepScreenOn(ProviderContainer &container)
{
    keepDisplayOn(container.read(screenShouldStayAwakeProvider));
    return container.listen(screenShouldStayAwakeProvider, [](bool, bool awake) { keepDisplayOn(awake); });
}
