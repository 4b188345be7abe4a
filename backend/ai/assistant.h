#pragma once
#include "backend/server/call.h"

#include <set>

// Plays the model behind both AI providers. It knows nothing of their interfaces.

struct AiToolResult
{
    std::string tool;
    Json result;
};

struct AiRequest
{
    std::string instructions;          // the system prompt, with what the learner has on the screen
    std::string question;              // the newest text of the user
    std::string picture;               // the newest one of the user, as Base64
    std::vector<AiToolResult> results; // what the tools have brought since
    std::set<std::string> tools;       // that may be called
    bool searchesWeb = false;
};

struct AiCall
{
    std::string tool;
    Json arguments;
};

struct AiWebPage
{
    std::string title, address, query;
    std::string cited; // the end of the reply's text
};

struct AiReply
{
    std::string text;
    std::vector<AiCall> calls;
    std::optional<AiWebPage> page = {};
};

AiReply replyOf(Dictionary &dictionary, const AiRequest &request);
