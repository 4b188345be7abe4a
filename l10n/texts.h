#pragma once
#include "l10n/locale_settings.h"
#include "l10n/text_key.h"

#include <concepts>
#include <initializer_list>

// A value for a text's {name}. A whole number appears in plain digits, a real one with its point (1.0, 0.5):
// who wants another form formats it first.
struct TextValue
{
    TextValue(const char *name, const QString &value) : name(name), value(value) {}
    TextValue(const char *name, std::integral auto value) : name(name), value(QString::number(value)) {}
    TextValue(const char *name, double value);

    const char *name;
    QString value;
};

// The text in the main window's present language:
//
//     textOf("common.cancel")
//     textOf("common.removeTag", {{"tag", tag}})
QString textOf(TextKey key, std::initializer_list<TextValue> values = {});
// The same in a given language.
QString textIn(AppLocale locale, TextKey key, std::initializer_list<TextValue> values = {});
// The text with its {names} still in place.
QString rawText(AppLocale locale, TextKey key);
