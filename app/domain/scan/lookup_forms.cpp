#include "app/domain/scan/lookup_forms.h"

static bool isJapanese(QChar c)
{
    const char16_t code = c.unicode();
    return (code >= 0x3040 && code <= 0x30ff) || (code >= 0x3400 && code <= 0x4dbf) ||
           (code >= 0x4e00 && code <= 0x9fff);
}

bool isLookupSafeTerm(const QString &term)
{
    return term.size() <= 20 && std::any_of(term.begin(), term.end(), &isJapanese);
}
