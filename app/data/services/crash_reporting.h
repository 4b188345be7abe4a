#pragma once
#include <QString>

#include <functional>

// Tells the crash-report service of a failure that did not end the program. Never fails and never waits;
// without a service nothing happens. The error log has its own record: whoever reports writes there first.
void reportNonFatalDiagnostic(const QString &message) noexcept;

// The service, once it runs.
void setCrashReporter(std::function<void(const QString &message)> reporter);
