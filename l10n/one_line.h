#pragma once
#include <QString>

// A text as it stands in one line, with a blank for each line break in it.
QString oneLine(const QString &text);
