#include "app/data/chat/attachment_resolver.h"

#include "app/data/chat/attachment_files.h"
#include "app/domain/chat/attachments.h"
#include "platform/async/background.h"

constinit const Provider<std::shared_ptr<ChatAttachmentResolver>> chatAttachmentResolverProvider{
    [](Ref ref) { return std::make_shared<ChatAttachmentResolver>(ref.watch(chatAttachmentFilesProvider)); }};

static AttachmentContent contentOf(const ChatContentBlock &block, const QByteArray &bytes)
{
    if (const auto *image = std::get_if<ImageBlock>(&block))
        return AttachedImage{image->mimeType, bytes.toBase64()};
    const auto &file = std::get<FileBlock>(block);
    if (file.isPdf())
        return AttachedPdf{file.name, bytes.toBase64()};
    return AttachedText{file.name, QString::fromUtf8(bytes)};
}

Task<QHash<QString, AttachmentContent>> ChatAttachmentResolver::resolve(ChatRows rows, QString sessionKey,
                                                                        QString owner)
{
    QHash<QString, AttachmentContent> contents;
    for (const ChatRow &row : rows) {
        if (row->role != ChatRole::user)
            continue;
        for (const ChatContentBlock &block : row->content) {
            const QString id = attachmentIdOf(block);
            const auto bytes = id.isEmpty() ? std::nullopt : co_await m_files->read(owner, sessionKey, id);
            if (bytes)
                contents.insert(id, co_await inBackground([block, bytes] { return contentOf(block, *bytes); }));
        }
    }
    co_return contents;
}
