#pragma once
#include "api/json.h"

// The member that is a text; for JSON that need not follow any model.
inline std::optional<QString> textMember(const Json &object, std::string_view key)
{
    const auto member = object.find(key);
    if (member == object.end() || !member->is_string())
        return {};
    return QString::fromStdString(member->get_ref<const std::string &>());
}
