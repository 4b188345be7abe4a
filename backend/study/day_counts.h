#pragma once
#include "backend/server/database.h"

#include <map>

// What was studied on one day. A rating that mastered its word counts as "easy", too.
struct DayCounts
{
    long long again = 0, hard = 0, good = 0, easy = 0, mastered = 0;
    long long first = 0, firstAgain = 0; // of words never rated before
    long long repeated = 0, repeatedAgain = 0;
    long long practised = 0, practisedKnown = 0, written = 0, writtenKnown = 0;

    long long rated() const { return first + repeated; }
    int score() const; // 0 to 100
};

// By study day, from `since` on; days without anything are left out.
std::map<std::string, DayCounts> dayCounts(Database &db, const std::string &userId, const std::string &since = {});
