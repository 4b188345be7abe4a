#include "app/domain/chat/openai/strict_tools.h"

#include "app/domain/chat/provider_tools.h"

#include <set>

namespace {

using Names = std::set<std::string>;

[[noreturn]] void refuse(const std::string &why, const std::string &place) { throw std::logic_error(why + place); }

Json typesOf(const Json &schema)
{
    const Json type = schema.value("type", Json::array());
    return type.is_array() ? type : Json::array({type});
}

bool hasOnly(const Json &schema, const Names &keys)
{
    return std::ranges::all_of(schema.items(), [&](const auto &member) { return keys.contains(member.key()); });
}

bool isScalar(const Json &schema)
{
    static const Names keys{"type", "enum", "description", "minimum", "maximum", "maxLength"};
    static const Names scalars{"string", "integer", "number", "boolean"};
    bool hasType = false;
    for (const Json &type : typesOf(schema)) {
        if (type == "null")
            continue;
        if (!type.is_string() || !scalars.contains(type.get<std::string>()))
            return false;
        hasType = true;
    }
    return hasType && hasOnly(schema, keys);
}

Json withNull(Json list, const Json &null)
{
    if (std::find(list.begin(), list.end(), null) == list.end())
        list.push_back(null);
    return list;
}

Json strictScalar(const std::string &place, const Json &schema, bool isOptional)
{
    if (!isScalar(schema))
        refuse("Strict tools take flat scalar parameters only: ", place);
    Json strict = schema;
    strict.erase("maxLength");
    if (isOptional) {
        strict["type"] = withNull(typesOf(schema), "null");
        if (schema.contains("enum"))
            strict["enum"] = withNull(schema["enum"], nullptr);
    }
    if (schema.contains("maxLength")) {
        const std::string description = schema.value("description", "");
        strict["description"] =
            description + (description.empty() ? "" : " ") + "At most " + schema["maxLength"].dump() + " characters.";
    }
    return strict;
}

Json strictObject(const std::string &tool, const Json &schema);

Json strictList(const std::string &tool, const std::string &place, const Json &schema, bool isOptional)
{
    static const Names keys{"type", "description", "items"};
    const Json items = schema.value("items", Json());
    if (isOptional || !items.is_object() || !hasOnly(schema, keys))
        refuse("Strict lists are required and flat: ", place);
    Json strict = schema;
    strict.erase("items");
    strict["items"] =
        items.value("type", Json()) == "object" ? strictObject(tool, items) : strictScalar(place + "[]", items, false);
    return strict;
}

Json strictObject(const std::string &tool, const Json &schema)
{
    const Json required = schema.value("required", Json::array());
    const Json given = schema.value("properties", Json::object());
    Json properties = Json::object();
    Json names = Json::array();
    for (const auto &[name, property] : given.items()) {
        const bool isOptional = std::find(required.begin(), required.end(), name) == required.end();
        const std::string place = tool + "." + name;
        properties[name] = property.value("type", Json()) == "array" ? strictList(tool, place, property, isOptional)
                                                                     : strictScalar(place, property, isOptional);
        names.push_back(name);
    }
    return Json::object(
        {{"type", "object"}, {"properties", properties}, {"required", names}, {"additionalProperties", false}});
}

Json offeredSchema(const ChatToolDef &tool)
{
    const Json all = tool.inputSchema.value("properties", Json::object());
    Json properties = Json::object();
    for (const auto &[name, property] : all.items()) {
        if (isOffered(tool, name))
            properties[name] = property;
    }
    if (offersLongLists(tool) && properties.contains("limit"))
        properties["limit"]["maximum"] = longestOfferedList;
    Json schema = tool.inputSchema;
    schema["properties"] = std::move(properties);
    return schema;
}

} // namespace

Json toStrictResponsesTool(const ChatToolDef &tool)
{
    const std::string name = tool.name.toStdString();
    return Json::object({{"type", "function"},
                         {"name", name},
                         {"description", offeredDescription(tool).toStdString()},
                         {"strict", true},
                         {"parameters", strictObject(name, offeredSchema(tool))}});
}
