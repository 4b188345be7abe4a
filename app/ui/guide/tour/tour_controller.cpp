#include "app/ui/guide/tour/tour_controller.h"

constinit const NotifierProvider<TourController> tourControllerProvider;
TourState TourController::build() { return {}; }
void TourController::start(Tour, const QString &, const QString &) {}
void TourController::next() {}
void TourController::prev() {}
void TourController::finish() {}
void TourController::abandon() {}
