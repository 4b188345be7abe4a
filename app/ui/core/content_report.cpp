#include "app/ui/core/content_report.h"
#include "app/data/services/api_failure.h"
#include "l10n/texts.h"

Task<bool> showContentReportSheet(std::shared_ptr<Overlays> overlays, ContentReport report)
{
    const auto sender = std::make_shared<ContentReportSender>(overlays, report);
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

Reply ContentReportSender::send(int reason, const QString &note)
{
    return orTold(m_overlays, m_report.send(reason, note), [](const std::exception_ptr &failure) {
        const auto said = apiFailureOf(failure);
        return said && said->statusCode == 429 ? textOf("dataError.tooMany") : textOf("dataError.failed");
    });
}
