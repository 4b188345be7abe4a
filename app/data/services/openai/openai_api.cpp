#include "app/data/services/openai/openai_api.h"

#include "app/data/services/openai/openai_error.h"
#include "app/data/services/openai/responses_stream_reducer.h"
#include "app/domain/chat/json_member.h"
#include "app/domain/chat/openai/responses_input.h"
#include "app/domain/chat/provider_request.h"

using namespace Qt::StringLiterals;

static HttpRequest requestWith(const ByokApiKey &key)
{
    return {.method = "POST",
            .target = "/responses",
            .headers = {{"Authorization", "Bearer " + key.value().toUtf8()}},
            .contentType = "application/json",
            .streamed = true};
}

static std::unique_ptr<StreamReducer> reducerFor(const ChatTurnRequest &request)
{
    return std::make_unique<ResponsesStreamReducer>(
        request.continuation, currentUserMessageId(request.messages).value_or(QString()), isWebOnly(request));
}

static Json keyQuestion()
{
    return Json::object({{"model", infoOf(fixedModel(AiProvider::openai)).id.toStdString()},
                         {"input", "ping"},
                         {"reasoning", Json::object({{"effort", "none"}})},
                         {"max_output_tokens", 16},
                         {"store", false}});
}

static std::optional<ProviderError> keyAnswer(const Json &reply)
{
    const auto status = textMember(reply, "status");
    if (status == u"completed"_s || status == u"incomplete"_s) // cut short, but answered
        return {};
    Json error = reply.value("error", Json());
    if (error.is_object())
        error.erase("message"); // tells only of attachments, and there is none
    return openAiErrorOf(error);
}

static Json taskBody(const ProviderTask &task)
{
    const Json format = Json::object(
        {{"type", "json_schema"}, {"name", task.answerName}, {"strict", true}, {"schema", task.answerSchema}});
    return Json::object({{"model", infoOf(fixedModel(AiProvider::openai)).id.toStdString()},
                         {"instructions", task.instructions.toStdString()},
                         {"input", task.input.toStdString()},
                         {"reasoning", Json::object({{"effort", "low"}})},
                         {"max_output_tokens", 2048},
                         {"store", false},
                         {"text", Json::object({{"format", format}})}});
}

static std::optional<QString> taskAnswer(const Json &reply)
{
    const Json output = reply.value("output", Json());
    if (textMember(reply, "status") != u"completed"_s || !output.is_array())
        return {};
    QString text;
    for (const Json &item : output) {
        if (!item.is_object() || textMember(item, "type") != u"message"_s)
            continue;
        const Json content = item.value("content", Json());
        for (const Json &part : content.is_array() ? content : Json::array()) {
            const auto type = part.is_object() ? textMember(part, "type") : std::nullopt;
            if (type == u"refusal"_s)
                return {};
            if (type == u"output_text"_s)
                text += textMember(part, "text").value_or(QString());
        }
    }
    return text;
}

constinit const ProviderApi openAiApi{
    .request = &requestWith,
    .errorOf = &openAiErrorOf,
    .turnBody = &buildResponsesRequest,
    .reducer = &reducerFor,
    .asksAgain = [](const ChatTurnRequest &, const InferDone &) { return false; },
    .keyQuestion = &keyQuestion,
    .keyAnswer = &keyAnswer,
    .taskBody = &taskBody,
    .taskAnswer = &taskAnswer,
    .largestRequest = largestResponsesRequest,
};
