#pragma once
#include "app/ui/guide/tour/tour_controller.h"

// Shows a new user where the manual is.
Tour introTour();
