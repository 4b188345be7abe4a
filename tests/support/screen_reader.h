#pragma once
#include <QAccessible>
#include <QStringList>
#include <QWindow>

// What a screen reader gets of a window. From its making on all controls answer as they do with a reader running, which
// is not what they say without one: Qt's own then set their role and more by themselves.
class ScreenReader
{
public:
    explicit ScreenReader(QWindow &window);

    // All that is on screen, in the order of reading: "Button Save", "CheckBox All, checked".
    QStringList heard() const;
    QString focused() const;
    // What a listener would stumble over: no name, no sense in it, said twice, or pressed in vain.
    QStringList faults() const;
    static void press(QObject *control);

private:
    QWindow &m_window;
};
