#pragma once
#include "backend/server/database.h"

// The row of the user with this address, made on the spot when there is none.
std::string findOrCreateUser(Database &db, const std::string &email, const std::string &nickname,
                             const std::string &now);
