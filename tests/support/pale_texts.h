#pragma once
#include <QStringList>

class QQuickWindow;

// The texts in this window that are hard to read: their colour, with the opacity of all they stand in, has a contrast
// below 4.5:1 to what lies behind them. What can't be used may be pale.
QStringList paleTexts(const QQuickWindow &window);
