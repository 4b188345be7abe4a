#pragma once
#include "app/data/repositories/word_repository.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/domain/practice/practice_scope.h"

// All the words of a scope. Only that of a wordbook needs the wordbooks.
Task<QList<WordResponse>> loadScopedWordPool(PracticeScope scope, std::shared_ptr<WordbookRepository> wordbooks,
                                             std::shared_ptr<WordRepository> words);
