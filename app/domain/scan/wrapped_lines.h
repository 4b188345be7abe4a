#pragma once
#include <QStringList>

// For each line, whether it only ends because the page does: a sentence runs through, and perhaps a word.
QList<bool> wrappedLines(const QStringList &lines);
