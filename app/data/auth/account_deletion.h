#pragma once
#include "app/data/auth/same_user.h"

// Fails only when the account is still there, or its user isn't.
Task<> deleteAtBackend(Ref ref, SameUser user);
