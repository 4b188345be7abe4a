#include "app/data/game/game_dictionary_repository.h"

QString gameEntryTerm(const DictionaryResult &) { return {}; }
QString gameEntryMeaning(const DictionaryResult &, AppLanguage) { return {}; }
constinit const Provider<std::shared_ptr<GameDictionaryRepository>> gameDictionaryRepositoryProvider{
    [](Ref) -> std::shared_ptr<GameDictionaryRepository> { throw std::runtime_error("not built yet"); }};
