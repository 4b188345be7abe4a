#include "app/ui/assistant/view_model/assistant_trace.h"

#include "api/date_time.h"
#include "app/config/env.h"

void traceAi(const QString &line)
{
    if (Env::flavor().name == AppFlavor::local)
        qDebug("[AI %s] %s", qPrintable(DateTime::now().toText()), qPrintable(line));
}
