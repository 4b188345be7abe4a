#pragma once
#include "app/data/auth/auth_controller.h"
#include "platform/async/cancel_token.h"

// What is done for one user, until that is called off or the user leaves. Nothing of it may be saved, shown or sent
// any more once a sign-out has begun.
struct UserWork
{
    Ref ref;
    QString userId;
    CancelToken over = {};

    bool goesOn() const { return !over.isCancelled() && ref.mounted() && isStillSignedIn(&ref.container(), userId); }
};
