#pragma once
#include "backend/server/call.h"

// Every rating that a learner gave is kept; progress, decks, statistics and achievements are worked out from
// them.

// Keeps a rating as the program sends it and gives its answer.
Json keepRating(Call &call, const Fields &review);

Json progressJson(Database &db, const Row &rating); // after this rating
// Before the first.
Json blankProgress(const std::string &userId, const std::string &wordId, const std::string &now);
std::optional<Row> latestRating(Database &db, const std::string &userId, const std::string &wordId);
