#pragma once
#include "app/domain/app_language.h"

#include <optional>

// The level that a route names: 3 for "n3", "N3" or "3".
std::optional<int> jlptLevelFromParam(const QString &text);

// Grammar texts come in English, and many in Korean as well.
QString grammarLocalized(const QString &english, const QString &korean, AppLanguage language);

// An English title leaves out the romaji that follows the Japanese in brackets.
QString grammarDisplayTitle(const QString &title, AppLanguage language, const QString &titleKo);

// The reading of an example sentence, whose romaji is written as it sounds: the particle "wa" is は.
QString grammarHiraganaReading(const QString &romaji);
