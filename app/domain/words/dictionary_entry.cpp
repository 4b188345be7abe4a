#include "app/domain/words/dictionary_entry.h"

QString entryTerm(const DictionaryResult &entry)
{
    return entry.japanese.isEmpty() ? QString() : entry.japanese.first().word.value_or(entryReading(entry));
}

QString entryReading(const DictionaryResult &entry)
{
    return entry.japanese.isEmpty() ? QString() : entry.japanese.first().reading;
}

static constexpr qsizetype mostMeanings = 3;
static constexpr qsizetype longestMeaning = 100; // as in WordForm.qml

static QString shortened(const QString &text)
{
    return text.size() > longestMeaning ? text.first(longestMeaning - 1) + u'…' : text;
}

QString preferredMeaning(const DictionarySense &sense, AppLanguage language)
{
    const auto korean = sense.koreanDefinitions.value_or(QList<QString>());
    const auto &definitions = language == AppLanguage::ko && !korean.isEmpty() ? korean : sense.englishDefinitions;
    QString meaning = shortened(definitions.value(0));
    for (const QString &further : definitions.mid(1, mostMeanings - 1)) {
        const QString longer = meaning + u", "_s + further;
        if (longer.size() > longestMeaning)
            break;
        meaning = longer;
    }
    return meaning;
}

QString preferredMeaning(const DictionaryResult &entry, AppLanguage language)
{
    return entry.senses.isEmpty() ? QString() : preferredMeaning(entry.senses.first(), language);
}
