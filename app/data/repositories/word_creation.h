#pragma once
#include "api/word.h"
#include "app/domain/words/word_form_values.h"
#include "platform/state/provider.h"

// Words by term as they were sent, where the reply was lost: any of them may be there now.
using LostWords = std::shared_ptr<QHash<QString, QList<CreateWordRequest>>>;

// Makes it a word of the user, once: when an attempt did so whose reply was lost, that word takes over what the user
// has changed since. One that the user has made elsewhere stays as it is, and is a duplicate.
Task<WordResponse> createOnce(Ref ref, LostWords lost, CreateWordRequest word);

CreateWordRequest requestFor(const WordFormValues &word);
