#pragma once
#include "platform/http/http_client.h"

// What was asked for in a session that has ended. The sign-in screen tells of that: nobody else does.
class SessionOver : public HttpFailure
{
public:
    explicit SessionOver(const HttpFailure &refusal) : HttpFailure(refusal) {}
};
