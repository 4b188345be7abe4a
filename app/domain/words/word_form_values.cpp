#include "app/domain/words/word_form_values.h"

WordFormValues WordFormValues::fromQml(const QVariantMap &values)
{
    const auto text = [&](const char *name) { return values.value(QLatin1String(name)).toString(); };
    const int level = values.value(u"jlptLevel"_s).toInt();
    return {
        .dictionaryEntryId = text("dictionaryEntryId"),
        .term = text("term"),
        .reading = text("reading"),
        .meaning = text("meaning"),
        .tags = values.value(u"tags"_s).toStringList(),
        .notes = text("notes"),
        .jlptLevel = level > 0 ? std::optional(level) : std::nullopt,
    };
}
