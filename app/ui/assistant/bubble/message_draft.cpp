#include "app/ui/assistant/bubble/message_draft.h"

#include "l10n/texts.h"
#include "platform/async/background.h"
#include "platform/state/provider_watcher.h"

#include <QScopeGuard>

QString attachmentRejectionText(AttachmentRejection reason)
{
    using namespace AttachmentLimits;
    switch (reason) {
    case AttachmentRejection::tooManyImages:
        return textOf("assistant.attachmentRejection.tooManyImages", {{"max", images}});
    case AttachmentRejection::oneFileOnly:
        return textOf("assistant.attachmentRejection.oneFileOnly");
    case AttachmentRejection::pdfTooLarge:
        return textOf("assistant.attachmentRejection.pdfTooLarge", {{"mb", pdfMegabytes}});
    case AttachmentRejection::pdfTooManyPages:
        return textOf("assistant.attachmentRejection.pdfTooManyPages", {{"max", pdfPages}});
    case AttachmentRejection::pdfPagesUnknown:
        return textOf("assistant.attachmentRejection.pdfPagesUnknown",
                      {{"mb", uncountedPdfMegabytes}, {"max", pdfPages}});
    case AttachmentRejection::textTooLarge:
        return textOf("assistant.attachmentRejection.textTooLarge", {{"kb", textKilobytes}});
    case AttachmentRejection::textNotUtf8:
        return textOf("assistant.attachmentRejection.textNotUtf8");
    case AttachmentRejection::unsupportedType:
        return textOf("assistant.attachmentRejection.unsupportedType");
    }
    return {};
}

namespace {

struct Attachable
{
    CheckedAttachments checked;
    bool unreadable = false;
};

Attachable readPicked(AttachmentSource source, const QStringList &paths, const QList<AttachmentKind> &attached)
{
    const auto room = AttachmentLimits::images - attached.count(AttachmentKind::image);
    const PickedFiles picked = source == AttachmentSource::photos ? readPhotos(paths, room) : readFiles(paths);
    return {checkAttachments(picked.files, attached), picked.unreadable};
}

bool hasIPhonePhoto(const QStringList &paths)
{
    return std::ranges::any_of(paths, [](const QString &path) {
        return path.endsWith(QLatin1String(".heic"), Qt::CaseInsensitive) ||
               path.endsWith(QLatin1String(".heif"), Qt::CaseInsensitive);
    });
}

void warn(Overlays &overlays, const QString &text) { overlays.showTamiroNotice(text, TamiroNoticeVariant::Warning); }

} // namespace

Reply MessageDraft::attach()
{
    if (m_attaching)
        return Task<>::ready();
    ProviderContainer &container = *providerContainerOf(this);
    return attach(this, container.read(overlaysProvider), container.read(attachmentPickerProvider));
}

Task<> MessageDraft::attach(QPointer<MessageDraft> draft, std::shared_ptr<Overlays> overlays, AttachmentPicker pick)
{
    draft->setAttaching(true);
    const auto ending = qScopeGuard([&draft] {
        if (draft)
            draft->setAttaching(false);
    });
    const QVariant choice = co_await overlays->showTamiroBottomSheet(
        qmlType(QStringLiteral("Tamiro.Assistant"), QStringLiteral("AttachmentSourceSheet")));
    if (!draft || !choice.isValid())
        co_return;
    const auto source =
        choice.toString() == QLatin1String("photos") ? AttachmentSource::photos : AttachmentSource::files;
    if (source == AttachmentSource::photos && draft->kinds().count(AttachmentKind::image) >= AttachmentLimits::images)
        co_return warn(*overlays, attachmentRejectionText(AttachmentRejection::tooManyImages));
    try {
        const QStringList paths = co_await pick(source);
        if (!draft || paths.isEmpty())
            co_return;
        const Attachable found =
            co_await inBackground([=, attached = draft->kinds()] { return readPicked(source, paths, attached); });
        if (!draft)
            co_return;
        draft->add(found.checked.accepted);
        if (found.unreadable)
            warn(*overlays, textOf(hasIPhonePhoto(paths) ? TextKey("assistant.heicUnreadable")
                                                         : TextKey("assistant.attachFailed")));
        else if (!found.checked.rejected.isEmpty())
            warn(*overlays, attachmentRejectionText(found.checked.rejected.first().reason));
    } catch (const std::exception &) {
        warn(*overlays, textOf("assistant.attachFailed"));
    }
}

void MessageDraft::setAttaching(bool attaching)
{
    m_attaching = attaching;
    Q_EMIT attachingChanged();
}

QList<AttachmentKind> MessageDraft::kinds() const
{
    QList<AttachmentKind> kinds;
    for (const DraftAttachment &attachment : m_attachments)
        kinds += attachment.file.kind;
    return kinds;
}

void MessageDraft::add(const QList<AcceptedAttachment> &files)
{
    for (const AcceptedAttachment &file : files)
        m_attachments.append({++m_lastId, file});
    Q_EMIT changed();
}

void MessageDraft::remove(int index)
{
    if (index < 0 || index >= count())
        return;
    m_attachments.removeAt(index);
    Q_EMIT changed();
}

QVariant MessageDraft::take()
{
    QList<AcceptedAttachment> taken;
    for (const DraftAttachment &attachment : std::exchange(m_attachments, {}))
        taken += attachment.file;
    Q_EMIT changed();
    return QVariant::fromValue(taken);
}

void MessageDraft::restore(const QVariant &attachments) { restore(attachments.value<QList<AcceptedAttachment>>()); }

void MessageDraft::restore(const QList<AcceptedAttachment> &attachments)
{
    QList<AcceptedAttachment> all = attachments + take().value<QList<AcceptedAttachment>>();
    int photos = 0, files = 0;
    const auto surplus = all.removeIf([&](const AcceptedAttachment &file) {
        return file.kind == AttachmentKind::image ? ++photos > AttachmentLimits::images
                                                  : ++files > AttachmentLimits::files;
    });
    add(all);
    if (surplus > 0)
        warn(*providerContainerOf(this)->read(overlaysProvider),
             attachmentRejectionText(photos > AttachmentLimits::images ? AttachmentRejection::tooManyImages
                                                                       : AttachmentRejection::oneFileOnly));
}
