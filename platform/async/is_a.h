#pragma once
#include <exception>

// Whether this is what was thrown: `isA<HttpFailure>(task.failure())`. Nothing thrown is none.
template <typename E>
bool isA(const std::exception_ptr &failure)
{
    if (!failure)
        return false;
    try {
        std::rethrow_exception(failure);
    } catch (const E &) {
        return true;
    } catch (...) {
        return false;
    }
}
