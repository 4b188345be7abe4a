#pragma once
#include "app/config/app_version.h"
#include "platform/state/provider_watcher.h"

// The lines of the error log as they were when the page was opened.
class ErrorLogViewModel : public Notifier<QStringList>
{
    Q_OBJECT
public:
    QStringList build() override;
    Q_INVOKABLE void copyAll() const;
};
extern const NotifierProvider<ErrorLogViewModel> errorLogViewModelProvider;

PROVIDER_WATCHER(ErrorLogLines, errorLogViewModelProvider);
PROVIDER_WATCHER(AppVersion, appVersionProvider);
