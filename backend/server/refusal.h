#pragma once
#include "backend/server/json.h"

#include <stdexcept>

// Ends a call with an error reply; nothing that the call wrote is kept.
class Refusal : public std::runtime_error
{
public:
    explicit Refusal(int status, const std::string &code = {}, const std::string &detail = {}, Json errors = nullptr)
        : std::runtime_error(detail.empty() ? code : detail), status(status), code(code), detail(detail),
          errors(std::move(errors))
    {}
    const int status;
    const std::string code;
    const std::string detail;
    const Json errors; // field to message, or null
};

inline Refusal notFound(const std::string &what) { return Refusal(404, "NOT_FOUND", what + " was not found"); }
inline Refusal forbidden(const std::string &what)
{
    return Refusal(403, "FORBIDDEN", what + " belongs to another user");
}
