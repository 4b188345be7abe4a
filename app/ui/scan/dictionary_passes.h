#pragma once
#include "app/data/repositories/dictionary_repository.h"
#include "app/domain/scan/term_resolution.h"
#include "platform/async/cancel_token.h"

struct DictionaryFindings
{
    TermResolution words;
    int failedLookupCount = 0; // of terms that the dictionary could not be asked about
};

// Looks the terms up, of which some are `inflected` in the text, with no more requests at a time than the dictionary
// bears. Once `run` is called off it ends soon, with whatever it has.
Task<DictionaryFindings> lookUpTerms(std::shared_ptr<DictionaryRepository> repository, QStringList terms,
                                     QSet<QString> inflected, AppLanguage language, CancelToken run);
