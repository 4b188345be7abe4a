#pragma once
#include "app/data/game/game_operation.h"
#include "platform/http/http_client.h"

struct GameLookup
{
    std::shared_ptr<HttpClient> client; // of the backend
    GameOperation operation;
    CancelToken cancel;
    QString locale;
};
// The entries of the words in a text. Fails as GameDictionaryRepository::lookupText.
Task<GameTextLookup> lookUpGameText(GameLookup lookup, QString text);
