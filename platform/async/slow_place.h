#pragma once
#include "platform/async/background.h"
#include "platform/async/ended.h"
#include "platform/async/time_limit.h"

#include <QDeadlineTimer>

// Files in a place that may answer late or never: a drive that sleeps, a cloud. That is waited for once, and not for
// long; then nobody waits until it has answered well. One file that takes long keeps nobody from the others.
class SlowPlace : public KeptAlive
{
public:
    explicit SlowPlace(std::function<void()> ask) : m_ask(std::move(ask)) {} // something small, in the background

    // Reads as readInBackground() does. Ends with a TimedOut when nobody should wait for it.
    template <typename F>
    Task<std::invoke_result_t<F>> read(F step)
    {
        if (m_answersWell && m_answersWell->isDone() && !m_answersWell->result())
            m_answersWell = answersWell();
        if (m_answersWell && !m_answersWell->isDone())
            throw TimedOut();
        const auto done = readInBackground(std::move(step));
        const auto inTime = withTimeLimit(done, std::chrono::seconds(10));
        co_await ended(withTimeLimit(done, soon));
        if (!done.isDone()) {
            if (!m_answersWell || m_answersWell->isDone())
                m_answersWell = answersWell();
            co_await ended(inTime);
            co_await ended(withTimeLimit(*m_answersWell, soon)); // one that has only slept stays of use
        }
        co_return inTime.result();
    }

private:
    // It may have to wake up first: the second answer tells.
    Task<bool> answersWell()
    {
        return readInBackground([ask = m_ask] {
            ask();
            const QDeadlineTimer limit(soon);
            ask();
            return !limit.hasExpired();
        });
    }

    static constexpr std::chrono::milliseconds soon{1000};
    const std::function<void()> m_ask;
    std::optional<Task<bool>> m_answersWell; // after a step that took too long
};
