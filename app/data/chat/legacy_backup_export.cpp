#include "app/data/chat/legacy_backup_export.h"

#include "app/data/auth/user_work.h"
#include "l10n/texts.h"
#include "platform/async/background.h"
#include "platform/async/last_writes.h"
#include "platform/desktop/file_dialog.h"
#include "platform/storage/files.h"

static Task<bool> saveBackup(UserWork work, QString snapshot, QString title)
{
    const auto path = co_await chooseNewFile(title, u"tamiro-legacy-ai-backup.json"_s, textOf("common.save"));
    if (!path || !work.isSameUser())
        co_return false;
    const auto saved = inBackground([path = *path, snapshot] { saveFile(path, snapshot.toUtf8()); });
    endBeforeExit(saved);
    co_await saved;
    co_return true;
}

constinit const Provider<LegacyAiBackupExport> legacyAiBackupExportProvider{
    [](Ref ref) -> LegacyAiBackupExport { return std::bind_front(&saveBackup, ref.watch(userWorkProvider)); }};
