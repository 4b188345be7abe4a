#pragma once
#include <QQuickView>

// The main window: 1120 by 820 at first, never smaller than 960 by 680 nor wider than 1440.
class HostWindow : public QQuickView
{
    Q_OBJECT
public:
    HostWindow();
};
