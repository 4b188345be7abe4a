#pragma once
#include <QImage>

// Words that learners write, one letter or a few.
const QStringList &wordsToWrite();

// A word as a hand writes it, in the picture that goes to the recogniser. The same number gives the same picture.
QImage handwritten(const QString &word, int number);
