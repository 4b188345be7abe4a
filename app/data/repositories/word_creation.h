#pragma once
#include "api/word.h"
#include "app/domain/words/word_form_values.h"
#include "platform/state/provider.h"

// Words by term that were sent, but whether they are there now is unknown: the reply was lost.
using LostWords = std::shared_ptr<QHash<QString, CreateWordRequest>>;

// Makes it a word of the user, once: when the attempt before has done so already, that word takes over what the user
// has changed since.
Task<WordResponse> createOnce(Ref ref, LostWords lost, CreateWordRequest word);

CreateWordRequest requestFor(const WordFormValues &word);
