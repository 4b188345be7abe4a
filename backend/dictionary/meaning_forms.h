#pragma once
#include <QStringList>

// Other ways to write what a dictionary notes as a meaning. Some are nobody's.
QStringList otherFormsOfMeaning(const QString &text); // that people type: dogs for dog, 조용하다 for 조용함
QStringList namesOfAction(const QString &text);       // that stand at verbs with する: cleaning for "to clean"
