#include "app/data/local/error_log.h"

#include "app/data/local/stores.h"
#include "app/data/services/api_failure.h"
#include "app/data/services/session_over.h"
#include "platform/async/is_a.h"
#include "platform/http/http_client.h"

#include <QJsonArray>
#include <QJsonDocument>

#include <typeinfo>
#if __has_include(<cxxabi.h>)
#include <cxxabi.h>
#endif

static const QString key = u"error_log_v1"_s;

ErrorLog::ErrorLog(std::shared_ptr<PreferenceStore> store, Clock clock)
    : m_store(std::move(store)), m_clock(std::move(clock))
{}

Task<> ErrorLog::record(std::exception_ptr failure)
{
    return isA<SessionOver>(failure) ? Task<>::ready() : note(describeError(failure));
}

Task<> ErrorLog::note(QString event)
{
    const QString time = m_clock().toQDateTime().toUTC().toString(u"yyyy-MM-dd'T'HH:mm:ss'Z'"_s);
    const auto lines = QJsonArray::fromStringList((QStringList(time + u' ' + event) + entries()).mid(0, 20));
    try {
        co_await m_store->write(key, QString::fromUtf8(QJsonDocument(lines).toJson(QJsonDocument::Compact)),
                                PreferenceStore::WhenLost::Silent);
    } catch (const std::exception &) {
        // a log that cannot be written must not cause the next failure
    }
}

QStringList ErrorLog::entries() const
{
    QStringList lines;
    const QByteArray stored = m_store->read<QString>(key).value_or(QString()).toUtf8();
    for (const auto &line : QJsonDocument::fromJson(stored).array()) {
        if (line.isString())
            lines << line.toString();
    }
    return lines;
}

// Without the namespace, which tells a reader nothing.
static QString nameOf(const std::type_info &type)
{
    QString name = QString::fromLatin1(type.name());
#if __has_include(<cxxabi.h>)
    const std::unique_ptr<char, void (*)(void *)> readable(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           &std::free);
    if (readable)
        name = QString::fromLatin1(readable.get());
#endif
    return name.section(u':', -1);
}

QString describeError(const std::exception_ptr &failure)
{
    if (const auto api = apiFailureOf(failure)) {
        const QString status = u"HTTP %1"_s.arg(api->statusCode);
        return api->code.isEmpty() ? status : status + u' ' + api->code;
    }
    try {
        std::rethrow_exception(failure);
    } catch (const HttpFailure &http) {
        return u"HttpFailure."_s + QString::fromLatin1(HttpFailure::nameOf(http.kind));
    } catch (const std::exception &error) {
        return nameOf(typeid(error));
    } catch (...) {
        return u"unknown"_s;
    }
}

constinit const Provider<std::shared_ptr<ErrorLog>> errorLogProvider{[](Ref ref) {
    const auto store = ref.watch(preferenceStoreProvider);
    const auto log = std::make_shared<ErrorLog>(store, ref.watch(clockProvider));
    if (!store->problem().isEmpty())
        log->note(store->problem()).detach();
    return log;
}};

void logFailuresOf(ProviderContainer &container)
{
    QObject::connect(
        &container, &ProviderContainer::providerDidFail, &container,
        [log = container.read(errorLogProvider)](const std::exception_ptr &failure) { log->record(failure).detach(); });
}
