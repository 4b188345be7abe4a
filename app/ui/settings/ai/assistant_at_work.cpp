#include "app/ui/settings/ai/assistant_at_work.h"

#include "app/domain/chat/assistant_activity.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

bool assistantIsAtWork(ProviderContainer &container)
{
    if (container.read(assistantActivityProvider) != AssistantWork::working)
        return false;
    container.read(overlaysProvider)->showTamiroNotice(textOf("aiSetup.busyChat"));
    return true;
}
