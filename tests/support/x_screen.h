#pragma once
#include <QProcess>

// An X screen of the test's own, with a window manager. It must exist before the QGuiApplication, which then uses it.
class XScreen
{
public:
    explicit XScreen(const QString &size = u"1280x800"_s);
    ~XScreen();

    // Runs xdotool, xrandr and the like there to their end, and gives what they print.
    static QString run(const QString &program, const QStringList &arguments);

private:
    QProcess m_server;
    QProcess m_manager;
};
