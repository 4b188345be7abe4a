#include "app/data/local/setting.h"

Reply SwitchSetting::setEnabled(bool enabled) { return set(enabled); }
