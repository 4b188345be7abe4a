#pragma once
#include <QQuickItem>

// A FocusScope that screen readers take for an empty group. One that is so only at times, while something covers it,
// says `Accessible.ignored: !covered`: what it holds then belongs to what is around it.
class UnheardScope : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
public:
    UnheardScope();
};
