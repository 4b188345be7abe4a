#pragma once
#include "platform/async/own_thread.h"

#include <QTest>

// The build includes this in every test.

// Qt gives up after five seconds, which is too soon for a machine that is busy with other things.
#undef QTRY_VERIFY
#undef QTRY_VERIFY2
#undef QTRY_COMPARE
#define QTRY_VERIFY(expr) QTRY_VERIFY_WITH_TIMEOUT(expr, 30'000)
#define QTRY_VERIFY2(expr, message) QTRY_VERIFY2_WITH_TIMEOUT(expr, message, 30'000)
#define QTRY_COMPARE(expr, expected) QTRY_COMPARE_WITH_TIMEOUT(expr, expected, 30'000)

template <typename Predicate>
[[nodiscard]] bool waitUntil(Predicate predicate)
{
    return QTest::qWaitFor(predicate, 30'000);
}

// No test ever asks a real AI provider.
inline const bool asksNoProvider = qunsetenv("TAMIRO_AI");

// A test ends as the program does: threads that still work would crash in libraries that are torn down.
#undef QTEST_MAIN_WRAPPER
#define QTEST_MAIN_WRAPPER(Test, ...)                                                                                  \
    static int run(int argc, char **argv)                                                                              \
    {                                                                                                                  \
        __VA_ARGS__                                                                                                    \
        Test test;                                                                                                     \
        QTEST_SET_MAIN_SOURCE_PATH                                                                                     \
        return QTest::qExec(&test, argc, argv);                                                                        \
    }                                                                                                                  \
    int main(int argc, char **argv) { return leaveProgram(run(argc, argv)); }
