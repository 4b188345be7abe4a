#include "app/domain/chat/attachments.h"

using enum AttachmentRejection;

std::optional<AttachmentKind> kindOf(const AttachmentCandidate &candidate)
{
    static const QStringList textExtensions{u"txt"_s, u"md"_s, u"csv"_s, u"tsv"_s, u"json"_s};
    const QString name = candidate.name.toLower();
    const QString extension = name.contains(u'.') ? name.section(u'.', -1) : QString();
    if (candidate.mimeType.startsWith("image/"_L1))
        return AttachmentKind::image;
    if (candidate.mimeType == "application/pdf"_L1 || extension == "pdf"_L1)
        return AttachmentKind::pdf;
    if (candidate.mimeType.startsWith("text/"_L1) || textExtensions.contains(extension))
        return AttachmentKind::text;
    return {};
}

QString attachmentIdOf(const ChatContentBlock &block)
{
    if (const auto *image = std::get_if<ImageBlock>(&block))
        return image->id;
    const auto *file = std::get_if<FileBlock>(&block);
    return file ? file->id : QString();
}

ChatContentBlock AcceptedAttachment::toBlock(const QString &id) const
{
    if (kind == AttachmentKind::image)
        return ImageBlock{.id = id, .mimeType = mimeType};
    return FileBlock{.id = id, .name = name, .mimeType = mimeType, .sizeBytes = bytes.size(), .pageCount = pageCount};
}

AcceptedAttachment AcceptedAttachment::fromBlock(const ChatContentBlock &block, const QByteArray &bytes)
{
    if (const auto *image = std::get_if<ImageBlock>(&block))
        return {.kind = AttachmentKind::image, .mimeType = image->mimeType, .bytes = bytes};
    const auto &file = std::get<FileBlock>(block);
    return {.kind = file.isPdf() ? AttachmentKind::pdf : AttachmentKind::text,
            .name = file.name,
            .mimeType = file.mimeType,
            .bytes = bytes,
            .pageCount = file.pageCount};
}

// Pages that lie in compressed parts are not seen: then there may be none at all.
static std::optional<int> pagesOf(const QByteArray &pdf)
{
    static constexpr std::string_view type = "/Type", page = "/Page", blanks = " \t\n\v\f\r\xa0";
    const std::string_view text(pdf.constData(), std::size_t(pdf.size()));
    int pages = 0;
    for (std::size_t at = text.find(type); at != text.npos; at = text.find(type, at + type.size())) {
        const std::size_t value = text.find_first_not_of(blanks, at + type.size());
        if (value == text.npos || !text.substr(value).starts_with(page))
            continue;
        const std::size_t end = value + page.size();
        const bool isLongerName = end < text.size() && QChar::isLetter(uchar(text[end])) && uchar(text[end]) < 0x80;
        pages += !isLongerName;
    }
    return pages > 0 ? std::optional(pages) : std::nullopt;
}

static std::variant<AcceptedAttachment, AttachmentRejection> checkText(const AttachmentCandidate &picked)
{
    if (picked.sizeBytes > AttachmentLimits::textKilobytes * 1024)
        return textTooLarge;
    if (!picked.bytes.isValidUtf8())
        return textNotUtf8;
    return AcceptedAttachment{AttachmentKind::text, picked.name, u"text/plain"_s, picked.bytes};
}

static std::variant<AcceptedAttachment, AttachmentRejection> checkPdf(const AttachmentCandidate &picked)
{
    static constexpr qsizetype megabyte = 1024 * 1024;
    if (picked.sizeBytes > AttachmentLimits::pdfMegabytes * megabyte)
        return pdfTooLarge;
    const auto pages = pagesOf(picked.bytes);
    if (pages > AttachmentLimits::pdfPages)
        return pdfTooManyPages;
    if (!pages && picked.sizeBytes > AttachmentLimits::uncountedPdfMegabytes * megabyte)
        return pdfPagesUnknown;
    return AcceptedAttachment{AttachmentKind::pdf, picked.name, u"application/pdf"_s, picked.bytes, pages};
}

CheckedAttachments checkAttachments(const QList<AttachmentCandidate> &picked, const QList<AttachmentKind> &attached)
{
    auto images = attached.count(AttachmentKind::image);
    auto files = attached.size() - images;
    const auto check = [&](const AttachmentCandidate &item) -> std::variant<AcceptedAttachment, AttachmentRejection> {
        const auto kind = kindOf(item);
        if (!kind)
            return unsupportedType;
        if (kind != AttachmentKind::image) {
            if (files >= AttachmentLimits::files)
                return oneFileOnly;
            return kind == AttachmentKind::pdf ? checkPdf(item) : checkText(item);
        }
        if (images >= AttachmentLimits::images)
            return tooManyImages;
        return AcceptedAttachment{AttachmentKind::image, item.name, item.mimeType, item.bytes};
    };
    CheckedAttachments checked;
    for (const AttachmentCandidate &item : picked) {
        const auto outcome = check(item);
        if (const auto *reason = std::get_if<AttachmentRejection>(&outcome)) {
            checked.rejected.append({item, *reason});
            continue;
        }
        checked.accepted << std::get<AcceptedAttachment>(outcome);
        ++(checked.accepted.last().kind == AttachmentKind::image ? images : files);
    }
    return checked;
}

static QString noteAbout(const std::optional<QString> &name, const QString &what)
{
    return (name ? u"[The attached file \"%1\""_s.arg(*name) : u"[An attached image"_s) + what + u']';
}

QString missingAttachmentNote(const std::optional<QString> &name)
{
    return noteAbout(name, u" is no longer available on this device."_s);
}

QString leftOutAttachmentNote(const std::optional<QString> &name)
{
    return noteAbout(name,
                     u" is no longer sent, because this conversation has too many large attachments. If it is needed, "
                     "ask the user to attach it again."_s);
}

QString repeatedFileNote(const QString &name)
{
    return noteAbout(name, u" is the same one that is attached further up in this conversation."_s);
}

QString repeatedImageNote(int place) { return u"[Image %1 of this conversation, attached once more.]"_s.arg(place); }
