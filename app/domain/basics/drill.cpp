#include "app/domain/basics/drill.h"

QStringList DrillState::missedOnce() const
{
    QStringList kana = missed;
    kana.removeDuplicates();
    return kana;
}

void DrillState::select(const QString &answer)
{
    if (!question() || revealed())
        return;
    selections[index] = answer;
    if (answer != question()->kana)
        missed << question()->kana;
}

void DrillState::next()
{
    if (revealed())
        ++index;
}

void DrillState::previous()
{
    if (index > 0)
        --index;
}
