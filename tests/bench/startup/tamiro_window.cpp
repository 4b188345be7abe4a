#include "app/data/local/stores.h"
#include "app/main.h"
#include "platform/http/cookie_jar.h"
#include "runner/host_window.h"
#include "tests/bench/startup/first_frame.h"

#include <QGuiApplication>
#include <QQuickItem>

static bool showsWords(const QQuickItem &item)
{
    if (item.objectName() == u"words-list"_s)
        return item.isVisible() && item.property("count").toInt() > 0;
    const auto children = item.childItems();
    return std::any_of(children.begin(), children.end(), [](const QQuickItem *child) { return showsWords(*child); });
}

// What the program itself does, up to its first frame; or, with the cookies of a session, up to the list of words:
// tamiro_window FOLDER [SERVER COOKIES]
int main(int argc, char **argv)
{
    const auto secrets = std::make_shared<MemorySecureStore>();
    if (argc == 4) {
        qputenv("TAMIRO_LOCAL_URL", argv[2]);
        CookieJar(secrets).store(QUrl(QString::fromLocal8Bit(argv[2])), QByteArray(argv[3]).split(';')).detach();
    }
    QGuiApplication application(argc, argv);
    prepareApplication();
    HostWindow window;
    const auto tamiro = startTamiro(window, {QString::fromLocal8Bit(argv[1]),
                                             {overrideWith(secureStoreProvider, [secrets](Ref) { return secrets; })}});
    window.show();
    reportFirstFrame(&window, [&] { return argc < 4 || showsWords(*window.contentItem()); });
    return application.exec();
}
