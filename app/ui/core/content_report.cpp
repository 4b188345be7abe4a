#include "app/ui/core/content_report.h"
#include "app/data/services/api_failure.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"

Task<bool> showContentReportSheet(std::shared_ptr<Overlays> overlays, ContentReport report)
{
    const auto sender = std::make_shared<ContentReportSender>(report);
    QJSEngine::setObjectOwnership(sender.get(), QJSEngine::CppOwnership);
    const QVariant sent =
        co_await overlays->showTamiroBottomSheet({qmlType(u"Tamiro.Core"_s, u"ContentReportSheet"_s),
                                                  {{u"title"_s, report.title},
                                                   {u"description"_s, report.description},
                                                   {u"reasons"_s, report.reasons},
                                                   {u"keyPrefix"_s, report.keyPrefix},
                                                   {u"initialNote"_s, report.initialNote},
                                                   {u"sender"_s, QVariant::fromValue<QObject *>(sender.get())}}},
                                                 true);
    if (!sent.toBool())
        co_return false;
    overlays->showTamiroNotice(textOf("dataError.done"));
    co_return true;
}

Task<QString> ContentReportSender::trySending(int reason, QString note)
{
    const auto sending = m_report.send(reason, std::move(note));
    co_await ended(sending);
    if (!sending.failure())
        co_return QString();
    const auto said = apiFailureOf(sending.failure());
    co_return said && said->statusCode == 429 ? textOf("dataError.tooMany") : textOf("dataError.failed");
}
