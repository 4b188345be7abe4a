#pragma once
#include <QByteArray>

// The same model without the operator sets of other domains than the default one, which nothing in it uses: not every
// runtime knows them. Throws when the bytes are no model.
QByteArray dropUnusedOpsetImports(const QByteArray &model);
