#pragma once
#include "platform/async/task.h"

// Lets steps that wait run one after the other, in the order in which they asked. A step that fails holds up none:
//
//     const auto turn = co_await m_turns.next();
//     co_await … // nobody else is between here and the end of the scope
class Turns
{
public:
    // Whoever holds the result has the turn.
    Task<std::shared_ptr<void>> next()
    {
        const Completer<> over;
        return after(std::exchange(m_last, over.task()), over);
    }
    // Ends when every turn that was asked for so far is over.
    Task<> idle() const { return m_last; }

private:
    static Task<std::shared_ptr<void>> after(Task<> before, Completer<> over)
    {
        co_await before;
        co_return std::shared_ptr<void>(nullptr, [over](void *) { over.complete(); });
    }
    Task<> m_last = Task<>::ready();
};
