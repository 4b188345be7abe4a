#pragma once
#include "app/data/chat/ai_backup_repository.h"
#include "app/ui/settings/ai/ai_preferences_draft.h"
#include "app/ui/settings/ai/ai_settings_view_model.h"
#include "app/ui/settings/ai/ai_setup.h"
#include "app/ui/settings/ai/ai_stats.h"
#include "platform/state/provider_watcher.h"

PROVIDER_WATCHER(AiSetupState, aiSetupProvider);
PROVIDER_WATCHER(SelectedAiKey, selectedKeyProvider);
PROVIDER_WATCHER(AiSettings, aiSettingsViewModelProvider);
PROVIDER_WATCHER(AiPreferencesOnScreen, aiPreferencesDraftProvider);
PROVIDER_WATCHER(AiTelemetryConsent, aiTelemetryConsentProvider);
PROVIDER_WATCHER(AiBackup, aiBackupInfoProvider);

// How the automatic synchronisation goes: a TextKey.
PROVIDER_WATCHER(AiSyncStatusText, aiSyncStatusTextProvider);

PROVIDER_WATCHER(AiUsage, aiStatsProvider);
