#include "backend/server/routes.h"

// Checked and dropped: nobody on a developer's machine reads statistics.
static Reply recordEvent(Call &call)
{
    for (const char *key : {"event", "modelVariant", "platform", "scope"})
        call.body.text(key);
    if (!call.body.has("payload") || !call.body.json().at("payload").is_object())
        throw Refusal(400, "INVALID_REQUEST", "payload must be an object", Json{{"payload", "must be an object"}});
    return Reply::nothing();
}

static const Routes routes{{"POST", "/v1/telemetry/ai", recordEvent}};
