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

class ErrorLogLines : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ErrorLogLines() : ProviderWatcher(watching(errorLogViewModelProvider)) {}
};

class AppVersion : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AppVersion() : ProviderWatcher(watching(appVersionProvider)) {}
};
