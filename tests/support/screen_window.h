#pragma once
#include "app/data/api/tamiro_api.h"
#include "app/data/local/stores.h"
#include "app/data/services/http_factory.h"
#include "app/theme/fonts.h"
#include "app/theme/theme.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"
#include "platform/async/wait_for.h"
#include "platform/state/provider_watcher.h"
#include "tests/support/dev_server.h"

#include <QDir>
#include <QQmlContext>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>
#include <QTest>

// One screen of the program in a window, with a development server behind it and a learner signed in:
//
//     ScreenWindow window(QStringLiteral("Tamiro.Words"), QStringLiteral("WordsScreen"), server);
//     window.click(window.item("words-refresh-button"));
//     window.takePictures(QStringLiteral("words")); // pictures/words-ko-light.png …
class ScreenWindow : public QQuickView
{
public:
    ScreenWindow(const QString &module, const QString &type, DevServer &server,
                 const std::string &email = "learner@tamiro.test", QSize size = {1000, 800},
                 const QString &properties = {})
    {
        loadFonts();
        s_warnings.clear();
        m_before = qInstallMessageHandler(&collect);
        m_stack = buildHttpStack(QStringLiteral("0"), server.url().toLatin1(), [] { return Task<>::ready(); },
                                 std::make_shared<MemorySecureStore>());
        const std::string user = nlohmann::json{{"email", email}}.dump();
        waitFor(m_stack.client->send({.method = "POST",
                                      .target = "/test/sign-in",
                                      .contentType = "application/json",
                                      .body = QByteArray::fromStdString(user)}));
        const auto store = std::make_shared<PreferenceStore>();
        container = std::make_unique<ProviderContainer>(
            std::vector{overrideWith(httpStackProvider, [stack = m_stack](Ref) { return stack; }),
                        overrideWith(preferenceStoreProvider, [store](Ref) { return store; })});

        engine()->addImportPath(QStringLiteral("qrc:/qml"));
        theme().setReducedMotion(true);
        setProviderContainer(rootContext(), container.get());
        setResizeMode(SizeRootObjectToView);
        resize(size);
        QQmlComponent component(engine());
        component.setData(QStringLiteral("import QtQuick\nimport Tamiro.Core\nimport Tamiro.Theme\nimport %1\n"
                                         "Rectangle { color: Theme.surface\n"
                                         "%2 { objectName: 'screen'; anchors.fill: parent; focus: true; %3 }\n"
                                         "OverlayHost { anchors.fill: parent } }")
                              .arg(module, type, properties)
                              .toUtf8(),
                          {});
        QObject *root = component.create(rootContext());
        if (!root)
            throw std::runtime_error(component.errorString().toStdString());
        setContent({}, nullptr, root);
        show();
        requestActivate();
        if (!QTest::qWaitForWindowActive(this))
            throw std::runtime_error("the window does not become active");
    }
    ~ScreenWindow() override
    {
        setSource({}); // the screen goes before what it watches
        qInstallMessageHandler(m_before);
    }

    std::unique_ptr<ProviderContainer> container;
    Theme &theme() { return Theme::of(*engine()); }
    static QString warnings() { return s_warnings.join(u'\n'); }

    // The visible item with this automation key, or nothing.
    QQuickItem *item(const char *key) const { return find(contentItem(), QLatin1String(key)); }
    QQuickItem *awaitItem(const char *key) const
    {
        if (!QTest::qWaitFor([&] { return item(key); }, 20000))
            throw std::runtime_error(std::string("there is no ") + key);
        return item(key);
    }
    static QPoint centre(const QQuickItem *item) { return item->mapToScene(item->boundingRect().center()).toPoint(); }
    void click(const QQuickItem *item) { QTest::mouseClick(this, Qt::LeftButton, {}, centre(item)); }
    void click(const char *key) { click(awaitItem(key)); }

    QString notice() const // the one on screen
    {
        for (const Overlay *overlay : container->read(overlaysProvider)->open()) {
            if (overlay->kind() == Overlay::Notice)
                return overlay->properties()[QStringLiteral("message")].toString();
        }
        return {};
    }
    void type(const char *text)
    {
        for (const char *key = text; *key; ++key)
            QTest::keyClick(this, *key);
    }

    // In both languages and themes, into the folder "pictures" of the build.
    void takePictures(const QString &name)
    {
        const QString folder = QCoreApplication::applicationDirPath() + QStringLiteral("/../pictures");
        QDir().mkpath(folder);
        for (const auto locale : {AppLocale::en, AppLocale::ko}) {
            for (const char *mode : {"dark", "light"}) {
                LocaleSettings::instance().setLocale(locale);
                theme().setMode(QLatin1String(mode));
                QTest::qWait(1);
                grabWindow().save(QStringLiteral("%1/%2-%3-%4.png")
                                      .arg(folder, name, AppLocaleUtils::languageCode(locale), QLatin1String(mode)));
            }
        }
    }

private:
    static QQuickItem *find(QQuickItem *parent, QLatin1String key)
    {
        for (QQuickItem *item : parent->childItems()) {
            if (!item->isVisible())
                continue;
            if (item->objectName() == key)
                return item;
            if (QQuickItem *found = find(item, key))
                return found;
        }
        return nullptr;
    }
    static void collect(QtMsgType type, const QMessageLogContext &, const QString &text)
    {
        if (type != QtDebugMsg && type != QtInfoMsg)
            s_warnings.append(text);
    }

    static inline QStringList s_warnings;
    QtMessageHandler m_before;
    HttpStack m_stack;
};
