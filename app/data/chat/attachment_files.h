#pragma once
#include "api/json.h"
#include "platform/state/provider.h"

#include <QSet>

class Channels;
class SlowPlace;

// The bytes of what users attach to conversations: a file for each, by owner and conversation. Steps that must come one
// after the other are waited for by whoever asks for them.
class ChatAttachmentFiles : public KeptAlive
{
public:
    // Earlier versions kept them in `oldFolder`; empty when there is none.
    ChatAttachmentFiles(std::shared_ptr<Channels> channels, QString oldFolder);

    // None when there is no such attachment, or it cannot be read.
    Task<std::optional<QByteArray>> read(QString owner, QString sessionKey, QString id);
    Task<bool> hasAny(QString owner); // that can be read
    // The file is whole and on the disk when this ends.
    Task<> save(QString owner, QString sessionKey, QString id, QByteArray bytes);

    // Fails when something may still be there.
    Task<> deleteUser(QString owner);
    // Before anybody asks for one: where earlier versions kept them, other users of the machine may look.
    Task<> takeOverOldOnes();

    Task<> retainOnly(QString owner, QString sessionKey, QSet<QString> ids); // never fails

private:
    Task<QString> root();
    Task<QString> open();
    Task<> change(QStringList keys, QSet<QString> kept, std::function<void(const QString &folder)> step);

    const std::shared_ptr<Channels> m_channels;
    const QString m_oldFolder;
    const std::shared_ptr<SlowPlace> m_documents; // where the old folder lies
    std::optional<Task<QString>> m_root;          // shared, and forgotten when it fails
};
extern const Provider<std::shared_ptr<ChatAttachmentFiles>> chatAttachmentFilesProvider;

// Where earlier versions kept them. main() says where that is for the user's own data; without that there is none.
extern const Provider<QString> oldAttachmentsFolderProvider;

// What the blocks of a stored message mention.
QSet<QString> attachmentIdsOf(const Json &content);
