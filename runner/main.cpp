#include "app/main.h"
#include "runner/host_window.h"

#include <QGuiApplication>

int main(int argc, char **argv)
{
    QGuiApplication application(argc, argv);
    prepareApplication();
    HostWindow window;
    const auto tamiro = startTamiro(window);
    if (!tamiro)
        return 1;
    window.show();
    return QGuiApplication::exec();
}
