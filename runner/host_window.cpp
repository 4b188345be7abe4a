#include "runner/host_window.h"

#include "platform/desktop/window_width.h"

HostWindow::HostWindow()
{
    setTitle(QStringLiteral("Tamiro Desktop"));
    setResizeMode(QQuickView::SizeRootObjectToView);
    setMinimumSize({960, 680});
    limitWidth(*this, 1440);
    resize(1120, 820);
    setFramePosition({10, 10}); // the frame's corner, not the content's: the title bar stays on the screen
}
