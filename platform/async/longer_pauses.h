#pragma once
#include <QTimer>

#include <algorithm>
#include <chrono>

// Times out after a pause, then after one of twice the length, and so on, for what is tried until it succeeds.
class LongerPauses : public QTimer
{
public:
    explicit LongerPauses(std::chrono::milliseconds first) : m_first(first), m_next(first) { setSingleShot(true); }

    void begin() // unless one runs already
    {
        if (isActive())
            return;
        start(m_next);
        m_next = std::min(2 * m_next, 180 * m_first);
    }
    void reset()
    {
        stop();
        m_next = m_first;
    }

private:
    const std::chrono::milliseconds m_first;
    std::chrono::milliseconds m_next;
};
