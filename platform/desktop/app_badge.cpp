#include "platform/desktop/app_badge.h"

#include <QGuiApplication>

void setAppBadge([[maybe_unused]] int count)
{
#if QT_VERSION >= QT_VERSION_CHECK(6, 5, 0)
    qGuiApp->setBadgeNumber(count);
#endif
}
