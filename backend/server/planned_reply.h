#pragma once
#include "backend/server/reply.h"

class Controls;

// A reply that a test has prepared for a route, byte by byte. Routes that look for one still judge the request first.
struct PlannedReply
{
    enum class End { Whole, BreakOff, Hold }; // Hold: silent until /test/release
    std::string path;
    HttpAnswer answer;
    std::vector<qsizetype> splits;         // where a new packet begins
    std::chrono::milliseconds pause{0};    // between two packets
    std::optional<qsizetype> stopsAt = {}; // after so many bytes, by `end`
    End end = End::Whole;

    Reply reply(Controls &controls) const;
};
