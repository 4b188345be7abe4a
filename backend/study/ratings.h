#pragma once
#include "backend/server/call.h"

// Every rating that a learner gave is kept; progress, decks, statistics and achievements are worked out from
// them.

// Keeps a rating as the program sends it and gives its answer.
Json keepRating(Call &call, const Fields &review);

Json progressJson(Database &db, const Row &rating); // after this rating
// Before the first.
Json blankProgress(const std::string &userId, const std::string &wordId, const std::string &now);

// What the latest rating of a word says, in a query over `words`; ?1 is the learner.
//   "select " + latest("next_review") + " as due from words where …"
std::string latest(const std::string &column);

std::optional<Row> latestRating(Database &db, const std::string &userId, const std::string &wordId);
