#pragma once
#include <QString>

// The character of the icon font for an icon's name, such as "chevron-right"; empty, with a warning, for a name that
// the font does not have.
QString iconCharacter(const QString &name);
