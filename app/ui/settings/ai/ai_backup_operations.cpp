#include "app/data/chat/ai_backup_repository.h"
#include "app/data/chat/ai_chat_settings.h"
#include "app/data/chat/ai_chat_sync.h"
#include "app/data/chat/ai_preferences.h"
#include "app/data/chat/legacy_backup_export.h"
#include "app/data/chat/local_chat_session_store.h"
#include "app/data/local/locale_controller.h"
#include "app/domain/chat/assistant_activity.h"
#include "app/ui/settings/ai/ai_settings_view_model.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"

std::optional<AiBackupInfo> AiSettingsViewModel::backup() const
{
    const auto info = ref.read(aiBackupInfoProvider).value;
    return info && info->exists && info->revision ? info : std::nullopt;
}

// A reply that begins meanwhile ends it.
std::function<bool()> AiSettingsViewModel::mayGoOn(const Visit &visit) const
{
    return [visit, container = QPointer(&ref.container())] {
        return !visit.isOver() && container->read(assistantActivityProvider) != AssistantWork::working;
    };
}

// Conversations may have come although it failed.
Task<> AiSettingsViewModel::exchange(Visit visit, Task<> transfer)
{
    co_await ended(transfer);
    if (!visit.isOver()) {
        ref.notifier(conversationsFromElsewhereProvider).tell();
        ref.notifier(chatSessionIndexRevisionProvider).bump();
        ref.invalidate(aiBackupInfoProvider);
    }
    transfer.result();
}

void AiSettingsViewModel::setAutoSync(bool on)
{
    if (assistantIsAtWork())
        return;
    const auto operation = [this, on](Visit) { return switchAutoSync(on); };
    if (!on)
        return carryOut(Visit(ref), operation).detach();
    askThenRun({.title = textOf("aiSetup.autoSync"),
                .message = textOf("aiSetup.autoSyncConfirm"),
                .confirmLabel = textOf("aiSetup.autoSyncEnable")},
               operation)
        .detach();
}

Task<> AiSettingsViewModel::switchAutoSync(bool on)
{
    const auto before = ref.read(aiChatSyncProvider);
    co_await ref.notifier(aiChatSettingsProvider).setAutoSync(on, on);
    if (!on && before)
        co_await before->atRest();
    if (const auto sync = on && ref.mounted() ? ref.read(aiChatSyncProvider) : nullptr)
        co_await sync->syncNow();
}

void AiSettingsViewModel::syncNow()
{
    if (const auto sync = ref.read(aiChatSyncProvider))
        sync->syncNow().detach();
}

void AiSettingsViewModel::backUp()
{
    if (assistantIsAtWork())
        return;
    const QString title = textOf("aiSetup.backupNow");
    const Operation send = [this](Visit visit) { return sendBackup(visit); };
    askThenRun({.title = title, .message = textOf("aiSetup.backupConfirm"), .confirmLabel = title}, send).detach();
}

Task<> AiSettingsViewModel::sendBackup(Visit visit)
{
    if (assistantIsAtWork())
        co_return;
    const auto repository = ref.read(aiBackupRepositoryProvider);
    co_await repository->acceptArchiveScope();
    if (visit.isOver())
        co_return;
    offerLegacyRecovery(false);
    const auto language = ref.read(aiPreferencesProvider).replyLanguage(ref.read(localeProvider));
    co_await exchange(visit, repository->backupArchive(nameOf(language), mayGoOn(visit)));
    if (!visit.isOver())
        ref.read(overlaysProvider)->showTamiroNotice(textOf("aiSetup.backupDone"));
}

void AiSettingsViewModel::restore(const QString &backupLine)
{
    const auto present = backup();
    if (!present || assistantIsAtWork())
        return;
    const QString title = textOf("aiSetup.restore");
    askThenRun({.title = title,
                .message = backupLine + QStringLiteral("\n\n") + textOf("aiSetup.restoreBody"),
                .confirmLabel = title},
               [this, revision = *present->revision](Visit visit) { return takeBackup(visit, revision); })
        .detach();
}

Task<> AiSettingsViewModel::takeBackup(Visit visit, QString revision)
{
    if (assistantIsAtWork())
        co_return;
    co_await exchange(visit, ref.read(aiBackupRepositoryProvider)->restore(mayGoOn(visit), revision));
    if (!visit.isOver())
        ref.read(overlaysProvider)->showTamiroNotice(textOf("aiSetup.restoreDone"));
}

void AiSettingsViewModel::deleteBackup()
{
    const auto present = backup();
    if (!present)
        return;
    const QString title = textOf("aiSetup.deleteBackup");
    askThenRun(
        {.title = title, .message = textOf("aiSetup.deleteBackupBody"), .confirmLabel = title, .destructive = true},
        [this, revision = *present->revision](Visit visit) { return removeBackup(visit, revision); })
        .detach();
}

Task<> AiSettingsViewModel::removeBackup(Visit visit, QString revision)
{
    co_await switchAutoSync(false);
    if (visit.isOver())
        co_return;
    co_await ref.read(aiBackupRepositoryProvider)->delete_(revision);
    if (visit.isOver())
        co_return;
    offerLegacyRecovery(false);
    ref.invalidate(aiBackupInfoProvider);
    ref.read(overlaysProvider)->showTamiroNotice(textOf("aiSetup.deleteDone"));
}

void AiSettingsViewModel::exportLegacyBackup()
{
    const auto present = backup();
    if (!present)
        return;
    const QString title = textOf("aiSetup.legacyRecoveryExport");
    askThenRun({.title = title, .message = textOf("aiSetup.legacyRecoveryBody"), .confirmLabel = title},
               [this, revision = *present->revision](Visit visit) { return saveLegacyBackup(visit, revision); })
        .detach();
}

Task<> AiSettingsViewModel::saveLegacyBackup(Visit visit, QString revision)
{
    const AiBackupResponse old = co_await ref.read(aiBackupRepositoryProvider)->download();
    if (visit.isOver())
        co_return;
    if (old.revision != revision)
        throw AiArchiveChanged();
    const auto save = ref.read(legacyAiBackupExportProvider);
    const bool saved = co_await save(old.snapshotJson, textOf("aiSetup.legacyRecoveryExport"));
    if (saved && !visit.isOver())
        ref.read(overlaysProvider)->showTamiroNotice(textOf("aiSetup.legacyRecoverySaved"));
}
