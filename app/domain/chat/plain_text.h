#pragma once
#include <QString>

#include <optional>

// Texts that come from models and websites, and are shown or sent on. Control characters and those that turn the
// direction of writing could make one read as something else.
bool hasControlCharacters(QStringView text);
QString withoutControlCharacters(QString text);

// What to search for: trimmed, on one line and of at most `max` code points; none for any other text.
std::optional<QString> searchQuery(const QString &text, int max);
