#include "app/data/services/crash_reporting.h"

static std::function<void(const QString &)> crashReporter;

void setCrashReporter(std::function<void(const QString &)> reporter) { crashReporter = std::move(reporter); }

void reportNonFatalDiagnostic(const QString &message) noexcept
{
    try {
        if (crashReporter)
            crashReporter(message);
    } catch (...) {
        // a broken service must not disturb whoever has a failure already
    }
}
