#include "app/ui/game_ocr/vocabulary/game_vocabulary_controller.h"

constinit const NotifierProvider<GameVocabularyController> gameVocabularyProvider;
GameVocabularyState GameVocabularyController::build() { return {}; }
Task<> GameVocabularyController::analyze(QString text, Analysis how) { return Task<>::ready(); }
Reply GameVocabularyController::analyzeEdited(const QString &text) { return Task<>::ready(); }
void GameVocabularyController::acceptProfileText(const QString &text, bool forOverlay) {}
void GameVocabularyController::holdLiveText(bool hold) {}
void GameVocabularyController::clear() {}
Reply GameVocabularyController::readWithAi(bool captureFresh) { return Task<>::ready(); }
Reply GameVocabularyController::readImmediatelyWithAi() { return Task<>::ready(); }
void GameVocabularyController::startLiveAi() {}
Reply GameVocabularyController::stopLiveAi() { return Task<>::ready(); }
void GameVocabularyController::setAutoAi(bool on) {}
void GameVocabularyController::setAutoTranslation(bool on) {}
void GameVocabularyController::retryTranslation() {}
Reply GameVocabularyController::loadBooks() { return Task<>::ready(); }
Task<> GameVocabularyController::act(GameWordAction action) { return Task<>::ready(); }
