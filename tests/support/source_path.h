#pragma once
#include <QString>

// The path of a file of this tree, such as "tests/support/strokes.txt". `__FILE__` and QFINDTESTDATA know only its
// place in the tree, so that other checkouts can take compiled tests from the cache.
QString sourcePath(const QString &name);
