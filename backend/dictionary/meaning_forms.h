#pragma once
#include <QStringList>

// Ways to write what a dictionary notes as a meaning, first the given one. Some are nobody's.
QStringList spellingsOfMeaning(const QString &text); // British and American
// Other forms that people type: dogs for dog, 조용하다 for 조용함.
QStringList otherFormsOfMeaning(const QString &text);
