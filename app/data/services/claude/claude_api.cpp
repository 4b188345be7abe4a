#include "app/data/services/claude/claude_api.h"

constinit const ProviderApi claudeApi{
    .request = [](const ByokApiKey &) { return HttpRequest(); },
    .errorOf = [](int, const QByteArray &) { return ProviderError::unexpected; },
    .turnBody = [](const ChatTurnRequest &, const QString &) { return std::optional<Json>(); },
    .reducer = [](const ChatTurnRequest &) { return std::unique_ptr<StreamReducer>(); },
    .asksAgain = [](const ChatTurnRequest &, const InferDone &) { return false; },
    .keyQuestion = [] { return Json(); },
    .keyAnswer = [](const Json &) { return std::optional(ProviderError::unexpected); },
};
