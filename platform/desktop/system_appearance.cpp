#include "platform/desktop/system_appearance.h"

void SystemAppearance::set(const Settings &settings)
{
    if (settings == m_settings)
        return;
    m_settings = settings;
    Q_EMIT changed();
}
