#include "platform/http/http_client.h"
