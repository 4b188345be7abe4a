#include "app/main.h"
#include "runner/host_window.h"
#include "tests/bench/startup/first_frame.h"

#include <QGuiApplication>

// What the program itself does, up to its first frame.
int main(int argc, char **argv)
{
    QGuiApplication application(argc, argv);
    prepareApplication();
    HostWindow window;
    const auto tamiro = startTamiro(window, {QString::fromLocal8Bit(argv[1]), {}});
    window.show();
    reportFirstFrame(&window);
    return application.exec();
}
