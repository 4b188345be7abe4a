#include "app/ui/game_ocr/profiles/game_profile_controller.h"

constinit const NotifierProvider<GameProfileController> gameProfileProvider;
GameProfileState GameProfileController::build() { return {.loading = false}; }
Reply GameProfileController::select(const QString &id) { return Task<>::ready(); }
Reply GameProfileController::save(const QString &id, const QString &name, const QVariantList &regions,
                                  const QVariant &target)
{
    return Task<>::ready();
}
Reply GameProfileController::remove(const QString &id) { return Task<>::ready(); }
Reply GameProfileController::clearHistory() { return Task<>::ready(); }
Reply GameProfileController::listTargets() { return Task<>::ready(); }
Reply GameProfileController::preview(const QVariant &target) { return Task<>::ready(); }
Reply GameProfileController::historyPage(const QString &last, const QString &regionId, const QString &runId)
{
    return Task<>::ready();
}
Reply GameProfileController::imageFor(const QVariant &observation) { return Task<>::ready(); }
QString GameProfileController::aiTextOf(const QString &observationId) const { return {}; }
QVariant GameProfileController::contextFor(const QVariant &observation) const { return {}; }
Task<> GameProfileController::readOnce() { return Task<>::ready(); }
Task<> GameProfileController::start(bool aiOnly) { return Task<>::ready(); }
Task<> GameProfileController::stop() { return Task<>::ready(); }
Reply GameProfileController::readWithAi(const QVariant &observation) { return Task<>::ready(); }
Reply GameProfileController::readRegionWithAi(const QString &regionId) { return Task<>::ready(); }
Reply GameProfileController::readImmediatelyWithAi() { return Task<>::ready(); }
