#include "l10n/texts.h"

#include "l10n/fill_text.h"
#include "l10n/text_tables.h"

TextValue::TextValue(const char *name, double value)
    : name(name), value(QString::number(value, 'f', QLocale::FloatingPointShortest))
{
    if (!this->value.contains(QLatin1Char('.')))
        this->value += QStringLiteral(".0");
}

QString rawText(AppLocale locale, TextKey key)
{
    return key.isEmpty() ? QString() : (locale == AppLocale::en ? englishTable : koreanTable).at(key.index());
}

QString textOf(TextKey key, std::initializer_list<TextValue> values)
{
    return textIn(LocaleSettings::instance().currentLocale(), key, values);
}

QString textIn(AppLocale locale, TextKey key, std::initializer_list<TextValue> values)
{
    return fillText(rawText(locale, key), [&](QStringView name) -> std::optional<QString> {
        for (const TextValue &value : values) {
            if (name == QLatin1String(value.name))
                return value.value;
        }
        return {};
    });
}
