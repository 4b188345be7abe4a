#include "app/domain/clock.h"

constinit const Provider<Clock> clockProvider{[](Ref) { return Clock(&QDateTime::currentDateTimeUtc); }};
