#include "app/domain/chat/plain_text.h"

#include <algorithm>

namespace {

bool isControlCharacter(QChar c)
{
    const char16_t code = c.unicode();
    return code < 0x20 || code == 0x7f || (code >= 0x202a && code <= 0x202e) || (code >= 0x2066 && code <= 0x2069);
}

} // namespace

bool hasControlCharacters(QStringView text) { return std::ranges::any_of(text, isControlCharacter); }

QString withoutControlCharacters(QString text) { return text.removeIf(isControlCharacter); }

std::optional<QString> searchQuery(const QString &text, int max)
{
    const QString query = text.trimmed();
    if (query.isEmpty() || hasControlCharacters(query) || query.toUcs4().size() > max)
        return {};
    return query;
}
