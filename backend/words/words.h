#pragma once
#include "backend/server/call.h"

// The tables `words`, `wordbooks`, `wordbook_words` and `subscriptions`, and words as callers see them.

// The beginning of a query whose rows `wordJson` takes; ?1 is the learner who looks at them.
//   for (const Row &row : call.db.rows(selectWords + "where words.user_id = ?1 order by …", call.userId))
extern const std::string selectWords;

Json wordJson(Call &call, const Row &word);

// One word that the learner may see: an own one, or one in a wordbook that its owner shares.
std::optional<Json> findWord(Call &call, const std::string &wordId);
