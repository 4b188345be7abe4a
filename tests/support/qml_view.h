#pragma once
#include "app/theme/theme.h"
#include "platform/state/provider_watcher.h"

#include <QQmlComponent>
#include <QQmlContext>
#include <QQmlEngine>
#include <QQuickView>
#include <QTest>

// A window with a piece of QML in it, without animations.
inline std::unique_ptr<QQuickView> showQml(const QByteArray &source, ProviderContainer &container)
{
    auto view = std::make_unique<QQuickView>();
    view->engine()->addImportPath(u"qrc:/qml"_s);
    Theme::of(*view->engine()).setReducedMotion(true);
    setProviderContainer(view->rootContext(), &container);
    QQmlComponent component(view->engine());
    component.setData(source, {});
    QObject *root = component.create(view->rootContext());
    if (!root)
        qFatal("%s", qPrintable(component.errorString()));
    view->setContent({}, nullptr, root);
    view->show();
    if (!QTest::qWaitForWindowExposed(view.get()))
        qFatal("the window doesn't appear");
    return view;
}
