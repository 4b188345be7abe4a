#pragma once
#include <QStringList>

// A long text in parts of a few dozen letters, which end with a sentence where possible: a voice makes the first one in
// less than a second. Together they are the whole text.
QStringList spokenParts(const QString &text);
