#pragma once
#include "app/data/chat/ai_backup_repository.h"
#include "app/ui/settings/ai/ai_preferences_draft.h"
#include "app/ui/settings/ai/ai_settings_view_model.h"
#include "app/ui/settings/ai/ai_setup.h"
#include "app/ui/settings/ai/ai_stats.h"
#include "platform/state/provider_watcher.h"

class AiSetupState : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AiSetupState() : ProviderWatcher(watching(aiSetupProvider)) {}
};

class SelectedAiKey : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    SelectedAiKey() : ProviderWatcher(watching(selectedKeyProvider)) {}
};

class AiSettings : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AiSettings() : ProviderWatcher(watching(aiSettingsViewModelProvider)) {}
};

class AiPreferencesOnScreen : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AiPreferencesOnScreen() : ProviderWatcher(watching(aiPreferencesDraftProvider)) {}
};

class AiTelemetryConsent : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AiTelemetryConsent() : ProviderWatcher(watching(aiTelemetryConsentProvider)) {}
};

class AiBackup : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AiBackup() : ProviderWatcher(watching(aiBackupInfoProvider)) {}
};

// How the automatic synchronisation goes: a TextKey.
class AiSyncStatusText : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AiSyncStatusText() : ProviderWatcher(watching(aiSyncStatusTextProvider)) {}
};

class AiUsage : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AiUsage() : ProviderWatcher(watching(aiStatsProvider)) {}
};
