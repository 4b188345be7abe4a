#include "app/data/game/game_ai.h"

constinit const Provider<GameAiOcrRecognizer> gameAiOcrRecognizerProvider{
    [](Ref) -> GameAiOcrRecognizer { throw std::runtime_error("not built yet"); }};
constinit const Provider<GameTextTranslator> gameTextTranslatorProvider{
    [](Ref) -> GameTextTranslator { throw std::runtime_error("not built yet"); }};
constinit const Provider<std::optional<GameAiConfiguration>> gameVisionConfigurationProvider{
    [](Ref) { return std::optional<GameAiConfiguration>(); }};
constinit const Provider<std::optional<GameAiConfiguration>> gameTranslationConfigurationProvider{
    [](Ref) { return std::optional<GameAiConfiguration>(); }};
