#pragma once
#include <QString>

// The folder for the files that a program keeps for the user on this machine; it may not exist yet. The system's own
// identity of an installed package takes the place of `identity`.
QString localDataFolder(const QString &program, const QString &identity);

// The name under which Windows has installed the program, if it came as a package.
QString packageIdentity();
