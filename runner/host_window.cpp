#include "runner/host_window.h"

HostWindow::HostWindow()
{
    setTitle(QStringLiteral("Tamiro Desktop"));
    setResizeMode(QQuickView::SizeRootObjectToView);
    setMinimumSize({960, 680});
    setMaximumWidth(1440);
    setGeometry(10, 10, 1120, 820);
}
