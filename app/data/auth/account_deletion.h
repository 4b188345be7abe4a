#pragma once
#include "app/data/auth/user_work.h"

// Fails only when the account is still there, or its user isn't.
Task<> deleteAtBackend(Ref ref, UserWork work);
