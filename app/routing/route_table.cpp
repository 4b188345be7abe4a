#include "app/routing/route.h"

using Place = Route::Place;

const std::vector<Route> &routeTable()
{
    static const std::vector<Route> routes{
        {"/splash", "Auth/SplashScreen", Place::Alone},
        {"/login", "Auth/LoginScreen", Place::Alone},
        {"/signup", "Auth/SignupScreen", Place::Alone},
        {"/verify-email", "Auth/VerifyEmailScreen", Place::Alone},
        {"/forgot-password", "Auth/ForgotPasswordScreen", Place::Alone},
        {"/consent", "Auth/ConsentScreen", Place::Alone},
    };
    return routes;
}
