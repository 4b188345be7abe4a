#pragma once
#include "platform/http/http_client.h"

// Before a request is sent again: the cookie layer gives it the cookies of now.
inline void dropStaleCookieHeader(HttpRequest &request) { removeHeader(request.headers, "cookie"); }
