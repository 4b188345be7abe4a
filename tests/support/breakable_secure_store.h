#pragma once
#include "platform/storage/secure_store.h"

#include <QMap>
#include <QSet>

// A secure store to look into, with keys that refuse to be touched.
class BreakableSecureStore : public SecureStore
{
public:
    QMap<QString, QString> entries;
    QSet<QString> broken;

    Task<std::optional<QString>> read(QString key) override
    {
        co_await nextTurn();
        check(key);
        co_return entries.contains(key) ? std::optional(entries[key]) : std::nullopt;
    }
    Task<> write(QString key, QString value) override
    {
        co_await nextTurn();
        check(key);
        entries.insert(key, value);
    }
    Task<> remove(QString key) override
    {
        co_await nextTurn();
        check(key);
        entries.remove(key);
    }

private:
    void check(const QString &key) const
    {
        if (broken.contains(key))
            throw std::runtime_error("the key service refused");
    }
};
