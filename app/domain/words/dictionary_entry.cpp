#include "app/domain/words/dictionary_entry.h"

QString entryTerm(const DictionaryResult &entry)
{
    return entry.japanese.isEmpty() ? QString() : entry.japanese.first().word.value_or(entryReading(entry));
}

QString entryReading(const DictionaryResult &entry)
{
    return entry.japanese.isEmpty() ? QString() : entry.japanese.first().reading;
}

QString preferredMeaning(const DictionarySense &sense, AppLanguage language)
{
    const auto korean = sense.koreanDefinitions.value_or(QList<QString>());
    const auto &definitions = language == AppLanguage::ko && !korean.isEmpty() ? korean : sense.englishDefinitions;
    return definitions.mid(0, 3).join(u", "_s);
}

QString preferredMeaning(const DictionaryResult &entry, AppLanguage language)
{
    return entry.senses.isEmpty() ? QString() : preferredMeaning(entry.senses.first(), language);
}
