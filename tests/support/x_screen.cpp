#include "tests/support/x_screen.h"

// A test that is killed takes them along.
static void startWithUs(QProcess &process, const QStringList &command)
{
    process.start(u"setpriv"_s, QStringList{u"--pdeathsig"_s, u"KILL"_s} + command);
    if (!process.waitForStarted())
        qFatal("setpriv can't be started");
}

static void end(QProcess &process)
{
    process.kill();
    process.waitForFinished();
}

XScreen::XScreen(const QString &size)
{
    startWithUs(m_server, {u"Xvfb"_s, u"-displayfd"_s, u"1"_s, u"-noreset"_s, u"-nolisten"_s, u"tcp"_s, u"-screen"_s,
                           u"0"_s, size + u"x24"_s});
    QByteArray number;
    while (!number.endsWith('\n') && m_server.waitForReadyRead())
        number += m_server.readAllStandardOutput();
    if (number.isEmpty())
        qFatal("Xvfb can't be started: %s", m_server.readAllStandardError().constData());
    qputenv("DISPLAY", ':' + number.trimmed());
    qputenv("QT_QPA_PLATFORM", "xcb");

    startWithUs(m_manager, {u"openbox"_s, u"--sm-disable"_s});
    // Its last preparation: a window that comes earlier may never show.
    while (!run(u"xprop"_s, {u"-root"_s, u"_NET_CLIENT_LIST"_s}).contains(u"window id"_s)) {
    }
}

XScreen::~XScreen()
{
    end(m_manager);
    end(m_server);
}

QString XScreen::run(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.start(program, arguments);
    if (!process.waitForFinished())
        qFatal("%s doesn't end", qPrintable(program));
    return QString::fromUtf8(process.readAllStandardOutput());
}
