#pragma once
#include "backend/server/http_front.h"
#include "backend/server/json.h"
#include "backend/server/planned_reply.h"

#include <deque>

// What tests may ask of a server started with --test-controls: routes under /test/, listed in README.md.
struct Interference
{
    enum class Kind { None, Fail, Close, DropReply, Hold, Delay };
    Kind kind = Kind::None;
    std::string method; // any when empty
    std::string pattern;
    int count = 1; // how many requests it still meets
    int status = 500;
    Json body;
    int milliseconds = 0;
};

class Controls
{
public:
    bool enabled = false;
    std::deque<Interference> interferences;
    std::deque<Json> received;
    std::vector<std::function<void()>> held; // answers kept back
    std::deque<PlannedReply> planned;
    std::function<int()> waitingCallers;

    // What a test wants this path to answer next.
    std::optional<PlannedReply> takePlanned(const std::string &path);

    // Notes the request and says what is to happen to it.
    Interference meet(const HttpMessage &message);
};
