#include "app/data/auth/sign_out_steps.h"

constinit const Provider<QList<SignOutStep>> signOutStepsProvider{
    [](Ref) { return QList<SignOutStep>(); }};
