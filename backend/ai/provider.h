#pragma once
#include "backend/ai/assistant.h"

// What both providers' interfaces have in common.

// A request that the provider would refuse, too.
struct ProviderError
{
    int status = 400;
    std::string type = "invalid_request_error";
    std::string message;
    std::string code = {}, param = {};
};

// Why a schema cannot be kept to strictly; none when it can.
struct StrictRules
{
    bool requiresAll;               // an optional property is one that may be null
    std::set<std::string> keywords; // that a schema may not use
};
std::optional<std::string> strictFault(const Json &schema, const StrictRules &rules);

bool isRefusedKey(const std::string &key); // README.md names it

// The events at a pace at which one can read along; in tests as fast as they go.
Reply streamed(Call &call, QList<QByteArray> events);
QByteArray serverEvent(const Json &data); // named after its type
std::vector<std::string> inPieces(const std::string &text);
