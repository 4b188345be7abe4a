#pragma once
#include <QCoreApplication>
#include <QKeyEvent>

// As long as it is there, keys come at least a tenth of a second after one another, as from a quick learner, however
// fast the test is.
class KeyPace : public QObject
{
public:
    KeyPace() { qApp->installEventFilter(this); }
    bool eventFilter(QObject *target, QEvent *event) override
    {
        if (event->type() == QEvent::KeyPress && target->isWindowType()) {
            auto &press = static_cast<QKeyEvent &>(*event);
            const quint64 before = std::exchange(m_last, press.timestamp());
            press.setTimestamp(m_time += std::max<quint64>(m_last - before, 100));
        }
        return false;
    }

private:
    quint64 m_last = 0; // as Qt has it
    quint64 m_time = 0; // as the program hears
};
