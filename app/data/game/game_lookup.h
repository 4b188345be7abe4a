#pragma once
#include "app/data/game/while_signed_in.h"
#include "platform/http/http_client.h"

struct GameLookup
{
    std::shared_ptr<HttpClient> client; // of the backend
    UserWork work;
    QString locale;
};
// The entries of the words in a text. Fails as GameDictionaryRepository::lookupText.
Task<GameTextLookup> lookUpGameText(GameLookup lookup, QString text);
