#pragma once
#include <QString>

// The path of a file delivered with the program, such as "fonts/tabler-icons.ttf". Large files stay outside the
// program so that the system can map them: a font in memory costs its whole size and ten times the start-up time.
QString assetPath(const QString &name);

// A folder delivered with the program, empty when it is missing. Installed, it lies beside the program; in a build
// folder it lies above all programs and tests.
QString folderBesideProgram(const QString &name);
