#pragma once
#include <QBasicTimer>
#include <QObject>
#include <QQmlIncubationController>

class QQmlEngine;

// Makes what an engine makes ahead, such as the rows next to a list's view, in steps that leave every frame its time.
// A window's own steps take up to two thirds of a frame.
class ShortSteps : public QObject, public QQmlIncubationController
{
    Q_OBJECT
public:
    explicit ShortSteps(QQmlEngine &engine);

protected:
    void incubatingObjectCountChanged(int count) override;
    void timerEvent(QTimerEvent *) override;

private:
    QBasicTimer m_next;
};
