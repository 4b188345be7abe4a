#include "platform/http/network_changes.h"

#include <QtGlobal>

#ifdef Q_OS_WIN
#include "platform/async/own_thread.h"

#include <winsock2.h>
#include <ws2ipdef.h>

#include <iphlpapi.h>

static void WINAPI hear(void *changed, MIB_UNICASTIPADDRESS_ROW *, MIB_NOTIFICATION_TYPE type)
{
    if (type != MibParameterNotification) // an address has come or gone
        callOnInterface(reinterpret_cast<void (*)()>(changed));
}

void whenNetworkChanges(void (*changed)())
{
    HANDLE notification = nullptr;
    NotifyUnicastIpAddressChange(AF_UNSPEC, &hear, reinterpret_cast<void *>(changed), FALSE, &notification);
}
#endif
