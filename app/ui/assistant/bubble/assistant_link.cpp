#include "app/ui/assistant/bubble/assistant_link.h"

#include "app/ui/core/overlays.h"
#include "l10n/texts.h"
#include "platform/state/provider_watcher.h"

#include <QDesktopServices>

void openAssistantLink(const QObject *asker, const QUrl &address)
{
    // Replies name addresses too: none of them may open a file or start a program.
    const bool isWebPage = address.scheme() == QLatin1String("https") || address.scheme() == QLatin1String("http");
    if (!isWebPage || !QDesktopServices::openUrl(address))
        providerContainerOf(asker)->read(overlaysProvider)->showTamiroNotice(textOf("common.loadFailed"));
}
