#include "app/data/chat/ai_backup_repository.h"

#include "api/ai_archive_client.h"
#include "api/ai_backup_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/chat/local_chat_session_store.h"
#include "app/data/local/stores.h"
#include "app/data/services/http_factory.h"

static constexpr int schemaVersion = 1; // of the only backups that were ever written

AiBackupRepository::AiBackupRepository(std::shared_ptr<AiArchiveRepository> archive,
                                       std::shared_ptr<AiBackupControllerClient> client,
                                       std::shared_ptr<LocalChatSessionStore> store)
    : m_archive(std::move(archive)), m_client(std::move(client)), m_store(std::move(store))
{}

constinit const Provider<std::shared_ptr<AiBackupRepository>> aiBackupRepositoryProvider{[](Ref ref) {
    const auto api = ref.watch(tamiroApiProvider);
    const auto store = ref.watch(localChatSessionStoreProvider);
    const auto wait = [http = ref.watch(httpStackProvider).client](QString generation, QString revision,
                                                                   CancelToken cancel) {
        return waitForAiArchiveRevision(http, generation, revision, cancel);
    };
    const auto archive = std::make_shared<AiArchiveRepository>(wait, api->aiArchiveController(), store,
                                                               ref.watch(preferenceStoreProvider));
    return std::make_shared<AiBackupRepository>(archive, api->aiBackupController(), store);
}};

constinit const FutureProvider<AiBackupInfo> aiBackupInfoProvider{
    [](Ref ref) { return ref.watch(aiBackupRepositoryProvider)->info(); }};

Task<AiBackupInfo> AiBackupRepository::info()
{
    const AiArchiveInfo archive = co_await m_archive->info();
    if (!archive.generation)
        co_return co_await m_client->getAiBackupInfo();
    co_return AiBackupInfo{.backedUpAt = archive.backedUpAt,
                           .exists = archive.exists,
                           .revision = archive.revision,
                           .sessionCount = archive.sessionCount};
}

Task<> AiBackupRepository::backupArchive(QString language, Guard guard)
{
    co_await m_archive->synchronize(std::move(guard), language, [] {});
}

Task<> AiBackupRepository::acceptArchiveScope() { return m_archive->acceptScope(); }

Task<AiBackupResponse> AiBackupRepository::fetchBackup() const
{
    m_store->work().require();
    const AiBackupResponse backup = co_await m_client->downloadAiBackup();
    m_store->work().require();
    co_return backup;
}

Task<> AiBackupRepository::restore(Guard guard, QString expectedRevision)
{
    const AiArchiveInfo archive = co_await m_archive->info();
    if (archive.generation) {
        co_await m_archive->restore(std::move(guard), expectedRevision);
        co_return;
    }
    m_store->work().require();
    const QByteArray before = co_await m_store->currentSnapshot();
    const AiBackupResponse backup = co_await fetchBackup();
    if (backup.schemaVersion != schemaVersion || backup.revision != expectedRevision)
        throw AiArchiveChanged();
    if (co_await m_store->currentSnapshot() != before)
        throw std::runtime_error("Local conversations changed");
    try {
        co_await m_store->mergeSnapshot(backup.snapshotJson.toUtf8(), guard);
    } catch (const JsonError &) {
        throw AiArchiveLegacyRecoveryRequired();
    }
}

Task<> AiBackupRepository::delete_(QString expectedRevision)
{
    const AiArchiveInfo archive = co_await m_archive->info();
    if (archive.generation || m_archive->isDeleting(expectedRevision)) {
        co_await m_archive->delete_(expectedRevision);
        co_return;
    }
    m_store->work().require();
    co_await m_client->deleteAiBackup(expectedRevision);
}

Task<AiBackupResponse> AiBackupRepository::download()
{
    const AiBackupResponse backup = co_await fetchBackup();
    if (backup.schemaVersion != schemaVersion)
        throw JsonFormatError("Unsupported backup");
    co_return backup;
}
