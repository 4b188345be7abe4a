#pragma once
#include "app/domain/clock.h"
#include "platform/storage/preference_store.h"

// The last 20 failures, each in one line, for the user to read and to send along with a report.
class ErrorLog : public KeptAlive
{
public:
    ErrorLog(std::shared_ptr<PreferenceStore> store, Clock clock);

    // Both end when the line is stored, and never fail.
    Task<> record(std::exception_ptr failure);
    Task<> note(QString event);

    QStringList entries() const; // newest first

private:
    const std::shared_ptr<PreferenceStore> m_store;
    const Clock m_clock;
};

// One line about any failure: "HTTP 409 DUPLICATE_WORD", "HttpFailure.receiveTimeout", "DatabaseFailure".
QString describeError(const std::exception_ptr &failure);

extern const Provider<std::shared_ptr<ErrorLog>> errorLogProvider;

// Writes the failure of every provider of a container to its log.
void logFailuresOf(ProviderContainer &container);
