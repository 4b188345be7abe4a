#include "app/ui/core/short_steps.h"

#include <QQmlEngine>

static constexpr int stepLength = 2, breakLength = 4; // in milliseconds

ShortSteps::ShortSteps(QQmlEngine &engine) { engine.setIncubationController(this); }

void ShortSteps::incubatingObjectCountChanged(int count)
{
    if (count == 0)
        m_next.stop();
    else if (!m_next.isActive())
        m_next.start(breakLength, Qt::PreciseTimer, this);
}

void ShortSteps::timerEvent(QTimerEvent *) { incubateFor(stepLength); }
