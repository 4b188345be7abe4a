#pragma once
#include <QString>

// Whether a typed, shared or recognised text may be looked up as one term: short, with something Japanese in
// it.
bool isLookupSafeTerm(const QString &term);
