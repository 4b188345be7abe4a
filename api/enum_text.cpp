#include "api/enum_text.h"
#include "api/json_error.h"

namespace detail {

std::string_view textOf(const EnumTexts &texts, size_t index)
{
    if (index >= texts.count)
        throw std::logic_error(std::string(texts.name) + ": an enum value without a JSON form cannot become text");
    return texts.texts[index];
}

size_t indexOf(const EnumTexts &texts, std::string_view text)
{
    for (size_t index = 0; index < texts.count; ++index) {
        if (texts.texts[index] == text)
            return index;
    }
    if (!texts.hasUnknown)
        throw JsonFormatError(std::string(texts.name) + ": no such member");
    return texts.count;
}

} // namespace detail
