#pragma once
#include <QStringList>

enum class TextKind {
    Page,   // whatever a learner scans, also lists and notes
    Message // what a game shows at a time
};

// For each line, whether it only ends because the page does: a sentence runs through, and perhaps a word.
QList<bool> wrappedLines(const QStringList &lines, TextKind kind);
