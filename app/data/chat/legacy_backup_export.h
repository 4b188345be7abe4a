#pragma once
#include "platform/state/provider.h"

// Saves an old backup, as it is, where the user wants it, in a dialog with this title. False when they changed their
// mind.
using LegacyAiBackupExport = std::function<Task<bool>(QString snapshot, QString title)>;
extern const Provider<LegacyAiBackupExport> legacyAiBackupExportProvider;
