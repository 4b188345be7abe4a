#include "app/ui/guide/share/share_inbox_view_model.h"

#include "app/native/share/share_inbox.h"
#include "app/routing/router.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

static void go(Router &router, const SharedPayload &payload)
{
    if (const auto *image = std::get_if<SharedImageItem>(&payload))
        return router.go(u"/words/scan"_s, image->bytes);
    const auto &shared = std::get<SharedTextItem>(payload);
    const auto destination = shareTextDestination(shared.text, shared.mode);
    router.go(destination.location, destination.extra.isEmpty() ? QVariant() : destination.extra);
}

Reply ShareInboxViewModel::open()
{
    return run([this] { return goToShared(); });
}

Task<> ShareInboxViewModel::goToShared()
{
    const auto router = ref.read(routerProvider);
    co_await nextTurn(); // a page cannot be closed while it is being made
    const auto payload = co_await ref.read(shareInboxProvider)();
    if (!ref.mounted())
        co_return;
    if (payload)
        co_return go(*router, *payload);
    ref.read(overlaysProvider)->showTamiroNotice(textOf("share.empty"));
    router->go(u"/words"_s);
}

constinit const NotifierProvider<ShareInboxViewModel> shareInboxViewModelProvider{Life::Watched};
