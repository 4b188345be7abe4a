#include "platform/desktop/screen_access.h"

CaptureTarget targetOf(const Monitor &monitor)
{
    const QString device = monitor.deviceId.isEmpty() ? monitor.name : monitor.deviceId;
    const QString label = monitor.description.isEmpty() ? monitor.name : monitor.description + u" · "_s + monitor.name;
    return {.id = u"d:%1:"_s.arg(monitor.handle) + device,
            .appId = device,
            .title = monitor.name,
            .label = label,
            .monitor = monitor};
}
