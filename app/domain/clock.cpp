#include "app/domain/clock.h"

constinit const Provider<Clock> clockProvider{[](Ref) { return Clock(&DateTime::now); }};
