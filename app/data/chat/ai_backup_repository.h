#pragma once
#include "api/ai_backup.h"
#include "app/data/chat/ai_archive_repository.h"
#include "platform/state/provider.h"

class AiBackupControllerClient;

// A backup of an earlier version that cannot be taken over as it is.
struct AiArchiveLegacyRecoveryRequired : std::runtime_error
{
    AiArchiveLegacyRecoveryRequired() : std::runtime_error("The backup cannot be read") {}
};

// The backend's copy of the user's conversations: the archive, or the backup that an earlier version has left there.
class AiBackupRepository : public KeptAlive
{
public:
    using Guard = AiArchiveRepository::Guard;
    AiBackupRepository(std::shared_ptr<AiArchiveRepository> archive, std::shared_ptr<AiBackupControllerClient> client,
                       std::shared_ptr<LocalChatSessionStore> store, Guard isSameAccount);

    Task<AiBackupInfo> info();
    Task<> backupArchive(QString language, Guard guard);
    Task<> acceptArchiveScope();
    Task<> restore(Guard guard, QString expectedRevision);
    Task<> delete_(QString expectedRevision);
    Task<AiBackupResponse> download();

    const std::shared_ptr<AiArchiveRepository> &archive() const { return m_archive; }
    const std::shared_ptr<LocalChatSessionStore> &store() const { return m_store; }
    // Whether its user is still there, and not signing out.
    bool isSameAccount() const { return m_isSameAccount(); }

private:
    const std::shared_ptr<AiArchiveRepository> m_archive;
    const std::shared_ptr<AiBackupControllerClient> m_client;
    const std::shared_ptr<LocalChatSessionStore> m_store;
    const Guard m_isSameAccount;
};
extern const Provider<std::shared_ptr<AiBackupRepository>> aiBackupRepositoryProvider;
extern const FutureProvider<AiBackupInfo> aiBackupInfoProvider;
