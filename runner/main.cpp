#include "app/main.h"
#include "platform/async/own_thread.h"
#include "platform/desktop/only_program.h"
#include "runner/host_window.h"

#include <QGuiApplication>

static int run(int argc, char **argv)
{
    QGuiApplication application(argc, argv);
    prepareApplication();
    OnlyProgram program(settingsFolder());
    if (program.isSecond())
        return 0;
    HostWindow window;
    const auto tamiro = startTamiro(window);
    if (!tamiro)
        return 1;
    program.show(window);
    return QGuiApplication::exec();
}

int main(int argc, char **argv) { return leaveProgram(run(argc, argv)); }
