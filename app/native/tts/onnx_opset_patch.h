#pragma once
#include <QByteArray>

// The same model, declaring operator sets of the default domain only: a runtime refuses a model that names one it
// doesn't know, even when nothing uses it. Throws when the bytes are no model.
QByteArray dropUnusedOpsetImports(const QByteArray &model);
