#pragma once
#include <QString>

// What a system wants to know of the program before its first window.

// Has libraries loaded from the system's folder and the program's own alone: a file of the same name may lie wherever
// the program was started. False when the system refuses.
bool restrictLibrarySearch();

// Says under which name the program's windows belong together, unless it was installed with one.
void identifyProcess(const QString &identity);
