#pragma once
#include <QQmlEngine>
#include <QQmlIncubator>
#include <QQuickWindow>

// Lists make their rows a little at a time: until nothing is in the making, a test may meet one that is half made.
inline bool isMade(const QQuickWindow &window)
{
    const QList<QQuickItem *> content = window.contentItem()->childItems();
    const QQmlEngine *engine = content.isEmpty() ? nullptr : qmlEngine(content.first());
    return !engine || !engine->incubationController() || engine->incubationController()->incubatingObjectCount() == 0;
}
