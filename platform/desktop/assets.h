#pragma once
#include <QString>

// The path of a file delivered with the program, such as "fonts/tabler-icons.ttf". Large files stay outside the
// program so that the system can map them: a font in memory costs its whole size and ten times the start-up time.
QString assetPath(const QString &name);
