#include "app/domain/chat/provider_attachments.h"

#include "app/domain/chat/attachments.h"
#include "app/domain/chat/provider_request.h"

static std::optional<QString> nameOfFile(const ChatContentBlock &block)
{
    const auto *file = std::get_if<FileBlock>(&block);
    return file ? std::optional(file->name) : std::nullopt;
}

QList<AttachmentContent> attachmentsOf(const ChatMessage &row, const Attachments &attachments)
{
    QList<AttachmentContent> contents;
    for (const ChatContentBlock &block : row.content) {
        if (const QString id = attachmentIdOf(block); !id.isEmpty())
            contents << attachments.value(id, AttachmentNote{missingAttachmentNote(nameOfFile(block))});
    }
    return contents;
}

static qint64 tokensOf(const AttachmentContent &content, AttachmentTokens tokens)
{
    if (std::holds_alternative<AttachedImage>(content))
        return tokens.image;
    if (std::holds_alternative<AttachedPdf>(content))
        return tokens.pdf;
    const auto *text = std::get_if<AttachedText>(&content);
    return text ? estimateTokens(text->rendered()) : 0;
}

static qint64 bytesOf(const AttachmentContent &content)
{
    if (const auto *image = std::get_if<AttachedImage>(&content))
        return image->data.size();
    if (const auto *pdf = std::get_if<AttachedPdf>(&content))
        return pdf->data.size();
    const auto *text = std::get_if<AttachedText>(&content);
    return text ? text->text.toUtf8().size() : 0;
}

qint64 tokensOfAttachments(const ChatMessage &row, const Attachments &attachments, AttachmentTokens tokens)
{
    qint64 sum = 0;
    for (const AttachmentContent &content : attachmentsOf(row, attachments))
        sum += tokensOf(content, tokens);
    return sum;
}

std::optional<Attachments> attachmentsWithin(RequestRoom began, RequestRoom now, const ChatRows &rows,
                                             Attachments attachments, AttachmentTokens tokens)
{
    RequestRoom room = began.without(roomForTurn);
    const auto question = currentUserMessageId(rows);
    for (auto row = rows.crbegin(); row != rows.crend(); ++row) {
        for (const ChatContentBlock &block : (*row)->content) {
            const auto content = attachments.find(attachmentIdOf(block));
            if (content == attachments.end())
                continue;
            const RequestRoom taken{tokensOf(*content, tokens), bytesOf(*content)};
            if ((*row)->id == question || room.without(taken).isEnough()) {
                room = room.without(taken);
                now = now.without(taken);
            } else {
                *content = AttachmentNote{leftOutAttachmentNote(nameOfFile(block))};
            }
        }
    }
    return now.isEnough() ? std::optional(std::move(attachments)) : std::nullopt;
}
