#pragma once
#include "backend/server/call.h"

// Every rating that a learner gave is kept; progress, decks, statistics and achievements are worked out from
// them.

// Keeps a rating as the program sends it and gives its answer.
Json keepRating(Call &call, const Fields &review);

Json progressOf(Call &call, const Json &word);

// The word that a rating of this one counts for. When that has been deleted, another may have the same entry.
std::optional<Json> findRatedWord(Call &call, const std::string &wordId);

// Its study history goes with a deleted word, but for the days, unless the learner has another word with its entry.
void forgetDeletedWord(Call &call, const Json &word);

// What the latest rating of a word says, in a query over `words`; ?1 is the learner.
//   "select " + latest("next_review") + " as due from words where …"
std::string latest(const std::string &column);

std::optional<Row> latestRating(Database &db, const std::string &userId, const std::string &entryId);
