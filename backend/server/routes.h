#pragma once
#include "backend/server/call.h"

#include <initializer_list>

enum class For { SignedIn, Everybody, Tests };

struct Route
{
    std::string method;
    std::string pattern; // "/v1/words/{id}"
    Reply (*handler)(Call &);
    For access = For::SignedIn;
};

// A controller file says what it answers: `static const Routes routes{{"GET", "/v1/words", listWords}, …};`
// Where two patterns fit, the one with fewer {parts} wins.
class Routes
{
public:
    Routes(std::initializer_list<Route> routes);

    struct Match
    {
        const Route *route = nullptr;
        std::map<std::string, std::string> path;
    };
    static Match find(const std::string &method, const std::string &path);
};

// The values of a pattern's {parts}, or none when the path does not fit.
std::optional<std::map<std::string, std::string>> matchPath(const std::string &pattern, const std::string &path);
