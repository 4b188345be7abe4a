#pragma once
#include <QCoreApplication>
#include <QKeyEvent>

// While this object exists, key events follow each other by 50 ms, as from a quick learner, however fast or slow the
// test is. Otherwise the program would take a second Enter for a key that bounces, or on a busy machine for one that is
// meant.
class KeyPace : public QObject
{
public:
    KeyPace() { qApp->installEventFilter(this); }
    bool eventFilter(QObject *target, QEvent *event) override
    {
        const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
        if (isKey && target->isWindowType())
            static_cast<QKeyEvent *>(event)->setTimestamp(m_time += 50);
        return false;
    }

private:
    quint64 m_time = 0; // of the last event, in place of Qt's own
};
