#include "app/data/repositories/changes.h"

constinit const NotifierProvider<Latest<WordChange>> wordChangesProvider{};
constinit const NotifierProvider<Latest<WordbookChange>> wordbookChangesProvider{};
constinit const NotifierProvider<Latest<SourceChange>> sourceChangesProvider{};
constinit const NotifierProvider<Latest<std::optional<int>>> studyDayStartProvider{};
constinit const NotifierProvider<StudyRecordNotifier> studyRecordProvider{};
constinit const NotifierProvider<WordEntries> wordEntriesProvider{};
