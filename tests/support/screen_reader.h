#pragma once
#include <QAccessible>
#include <QStringList>
#include <QWindow>

// What a screen reader gets of a window, and speaks by itself. From its making on all controls answer as they do with a
// reader running, which is not what they say without one: Qt's own then set their role and more by themselves.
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

    // What was spoken because it got the keyboard or because it was news, in this order. As with a real reader, a new
    // name of what has the keyboard isn't.
    static QStringList spoken();
    // Waits until this is spoken, after what was heard last.
    static bool hears(const QString &text);

private:
    QWindow &m_window;
};
