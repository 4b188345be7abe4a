#pragma once
#include "backend/server/call.h"

// A study day card by card, in the order in which they were rated.
Json dayReport(Call &call, const std::string &day);

// The identifier of a learner's quiz session on a study day.
std::string quizSessionId(const std::string &userId, const std::string &day);

// The word of a rating as it is now, or as it was then when it has been deleted since.
Json ratedWord(Call &call, const std::string &wordId);
