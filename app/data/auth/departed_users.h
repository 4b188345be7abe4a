#pragma once
#include "platform/state/provider.h"

// Users whose data is to be cleared from this machine. That is written down before it begins, and stays until it has
// succeeded: the program may end meanwhile, and the next start goes on.
enum class Departure { signedOut, accountDeleted };
Task<> markDeparted(Ref ref, QString userId, Departure departure);
// The user is back: what is still here is theirs again.
Task<> unmarkDeparted(Ref ref, QString userId);
// Clears what it can, also of a user whose mark couldn't be written, then fails when something is left.
Task<> clearDeparted(Ref ref, QString userId, Departure departure);
// The same for all who are marked. Never fails: what is left stays marked.
Task<> clearDeparted(Ref ref);
