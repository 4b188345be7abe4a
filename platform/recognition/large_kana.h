#pragma once
#include <QString>

// Small kana look like large ones once their size is lost. No word begins with one, or ends with っ.
QString withLargeKana(QString text);
