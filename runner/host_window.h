#pragma once
#include <QQuickView>

// The main window: 1120 by 820 at first and never smaller than 960 by 680.
class HostWindow : public QQuickView
{
    Q_OBJECT
public:
    HostWindow();
};
