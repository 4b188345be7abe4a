#pragma once
#include <QCoreApplication>
#include <QKeyEvent>

// As long as it is there, keys go down and up at least a twentieth of a second after one another, as from a quick
// learner, however fast the test is.
class KeyPace : public QObject
{
public:
    KeyPace() { qApp->installEventFilter(this); }
    bool eventFilter(QObject *target, QEvent *event) override
    {
        const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
        if (isKey && target->isWindowType()) {
            auto &key = static_cast<QKeyEvent &>(*event);
            const quint64 before = std::exchange(m_last, key.timestamp());
            key.setTimestamp(m_time += std::max<quint64>(m_last - before, 50));
        }
        return false;
    }

private:
    quint64 m_last = 0; // as Qt has it
    quint64 m_time = 0; // as the program hears
};
