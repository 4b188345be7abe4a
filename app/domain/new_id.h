#pragma once
#include <QUuid>

// For what is given its identifier here and not by the backend.
inline QString newId() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }
