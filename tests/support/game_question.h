#pragma once
#include "app/data/game/game_ai.h"

// What a model is asked about a game. It answers when the test says so.
struct GameQuestion
{
    QByteArray picture; // to read
    QString text;       // or to translate
    CancelToken cancel;
    Completer<QString> answer = {};
    void fail(const QString &code) const { answer.fail(std::make_exception_ptr(GameAiOcrFailure(code))); }
};

// With a key and all consents, or without them.
inline std::optional<GameAiConfiguration> gameAiSetUp(bool isSetUp)
{
    return isSetUp ? std::optional(GameAiConfiguration{u"sk-…1"_s, AiModel::openaiLuna}) : std::nullopt;
}
