#include "app/ui/assistant/screen/assistant_sheet.h"

#include "app/ui/core/overlays.h"
#include "platform/state/provider_watcher.h"

Reply AssistantSheets::show(const QVariant &scope, const QString &question, bool fresh) const
{
    return providerContainerOf(parent())
        ->read(overlaysProvider)
        ->showTamiroBottomSheet({qmlType(u"Tamiro.Assistant"_s, u"AssistantSheet"_s),
                                 {{u"scope"_s, scope}, {u"question"_s, question}, {u"freshConversation"_s, fresh}}},
                                true);
}
