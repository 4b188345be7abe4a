#include "backend/ai/provider.h"
#include "backend/server/controls.h"
#include "backend/server/pieces.h"

static bool isObjectSchema(const Json &schema)
{
    const Json type = schema.value("type", Json());
    return type == "object" || (type.is_array() && std::ranges::count(type, Json("object")));
}

static std::optional<std::string> faultInObject(const Json &schema, const StrictRules &rules)
{
    if (schema.value("additionalProperties", Json()) != false)
        return "'additionalProperties' is required to be supplied and to be false.";
    const Json required = schema.value("required", Json::array());
    const Json properties = schema.value("properties", Json::object());
    for (const auto &[name, property] : properties.items()) {
        if (rules.requiresAll && !std::ranges::count(required, Json(name)))
            return "'required' is required to be supplied and to be an array including every key in properties. "
                   "Missing '" +
                   name + "'.";
        if (const auto fault = strictFault(property, rules))
            return "In '" + name + "': " + *fault;
    }
    return {};
}

std::optional<std::string> strictFault(const Json &schema, const StrictRules &rules)
{
    for (const std::string &keyword : rules.keywords) {
        if (schema.contains(keyword))
            return "'" + keyword + "' is not permitted.";
    }
    if (!schema.contains("type"))
        return "schema must have a 'type' key.";
    if (schema.contains("items"))
        return strictFault(schema.at("items"), rules);
    return isObjectSchema(schema) ? faultInObject(schema, rules) : std::nullopt;
}

bool isRefusedKey(const std::string &key) { return key.ends_with("-refused"); }

Reply streamed(Call &call, QList<QByteArray> events)
{
    const std::chrono::milliseconds pause(call.controls.enabled ? 0 : 30);
    return Reply::spoken([events = std::move(events), pause](const HttpExchange &exchange) {
        exchange.begin({.contentType = "text/event-stream; charset=utf-8"});
        sendPieces(exchange, events, pause, [=] { exchange.end(); });
    });
}

QByteArray serverEvent(const Json &data)
{
    return QByteArray::fromStdString("event: " + data.at("type").get<std::string>() + "\ndata: " + jsonText(data) +
                                     "\n\n");
}

std::vector<std::string> inPieces(const std::string &text)
{
    constexpr qsizetype length = 4;
    std::vector<std::string> pieces;
    const std::u32string characters = QString::fromStdString(text).toStdU32String();
    for (size_t at = 0; at < characters.size(); at += length)
        pieces.push_back(QString::fromStdU32String(characters.substr(at, length)).toStdString());
    return pieces;
}
