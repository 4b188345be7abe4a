#include "platform/desktop/alarm.h"

#include <QtGlobal>

#ifdef Q_OS_LINUX
#include <QSocketNotifier>

#include <sys/timerfd.h>
#include <unistd.h>

struct Alarm::Clock
{
    const int timer = timerfd_create(CLOCK_REALTIME, TFD_NONBLOCK | TFD_CLOEXEC);
    QSocketNotifier rings{timer, QSocketNotifier::Read};
};

Alarm::Alarm(std::function<void()> ring) : m_clock(std::make_unique<Clock>())
{
    QObject::connect(&m_clock->rings, &QSocketNotifier::activated, &m_clock->rings, [timer = m_clock->timer, ring] {
        quint64 times = 0;
        if (read(timer, &times, sizeof times) == sizeof times)
            ring();
    });
}

Alarm::~Alarm()
{
    m_clock->rings.setEnabled(false);
    close(m_clock->timer);
}

void Alarm::set(std::chrono::milliseconds time)
{
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    const auto then = std::chrono::seconds(now.tv_sec) + std::chrono::nanoseconds(now.tv_nsec) + time;
    const auto seconds = std::chrono::floor<std::chrono::seconds>(then);
    const itimerspec when{.it_interval = {},
                          .it_value = {.tv_sec = seconds.count(), .tv_nsec = (then - seconds).count()}};
    timerfd_settime(m_clock->timer, TFD_TIMER_ABSTIME, &when, nullptr);
}
#endif
