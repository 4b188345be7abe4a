#pragma once
#include <QStringList>

// Other ways to write what a dictionary notes as a meaning: dogs for dog, 조용하다 for 조용함. Some are nobody's.
QStringList otherFormsOfMeaning(const QString &text);
