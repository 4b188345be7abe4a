#include "tests/support/source_path.h"

QString sourcePath(const QString &name) { return QStringLiteral(TAMIRO_SOURCES "/") + name; }
