#pragma once
#include "platform/async/task.h"

namespace detail {
extern int writesUnderWay;
}

// The program ends only after this write, and after those that follow from it.
template <typename T>
void endBeforeExit(const Task<T> &write)
{
    ++detail::writesUnderWay;
    write.whenDone([](const Task<T> &) { --detail::writesUnderWay; });
}

// Runs the event loop until no such write is left: for the end of the program.
void endLastWrites();
