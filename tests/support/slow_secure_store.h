#pragma once
#include "platform/storage/secure_store.h"

// A secure store that answers only when it is told to.
class SlowSecureStore : public MemorySecureStore
{
public:
    Task<> open = Task<>::ready();
    Task<std::optional<QString>> read(QString key) override
    {
        co_await open;
        co_return co_await MemorySecureStore::read(key);
    }
};
