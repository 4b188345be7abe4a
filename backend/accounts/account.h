#pragma once
#include "backend/server/call.h"

// The record of a user that sign-in, links and uploads answer with.
Json accountJson(Database &db, const std::string &userId);

// Those that require end the call with 400. A user without a password has none to give.
void requireCurrentPassword(Call &call);
bool isGoodPassword(const std::string &password);
void requireGoodPassword(Call &call, const std::string &field);

// Mails end in the server's log, and tests read them at /test/mails. The link in one is good once.
void mailVerification(Call &call, const std::string &userId);
void mailPasswordReset(Call &call, const std::string &userId);
