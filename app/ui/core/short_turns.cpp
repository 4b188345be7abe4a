#include "app/ui/core/short_turns.h"

#include <QBasicTimer>
#include <QQmlEngine>
#include <QQmlIncubationController>
#include <QTimerEvent>

static constexpr int longestTurn = 3, betweenTurns = 1; // milliseconds

namespace {

class ShortTurns : public QObject, public QQmlIncubationController
{
public:
    explicit ShortTurns(QObject *owner) : QObject(owner) {}

protected:
    void incubatingObjectCountChanged(int count) override
    {
        if (count == 0)
            m_timer.stop();
        else if (!m_timer.isActive())
            m_timer.start(betweenTurns, Qt::PreciseTimer, this);
    }
    void timerEvent(QTimerEvent *) override { incubateFor(longestTurn); }

private:
    QBasicTimer m_timer;
};

} // namespace

void makeInShortTurns(QQmlEngine &engine) { engine.setIncubationController(new ShortTurns(&engine)); }
