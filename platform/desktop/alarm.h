#pragma once
#include <chrono>
#include <functional>
#include <memory>

// Rings after a time that goes on while the machine sleeps, when a QTimer stands still: late where it slept then.
class Alarm
{
public:
    explicit Alarm(std::function<void()> ring);
    ~Alarm();
    void set(std::chrono::milliseconds time); // in place of what it was set to before

private:
    struct Clock;
    const std::unique_ptr<Clock> m_clock;
};
