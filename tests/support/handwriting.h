#pragma once
#include <QImage>
#include <QPolygonF>

// Words that learners write, one letter or a few.
const QStringList &wordsToWrite();

// A word's strokes as a hand writes them, in letters 109 wide. The same number gives the same strokes.
QList<QPolygonF> strokesByHand(const QString &word, int number);

// A word as a hand writes it, in the picture that goes to the recognizer. The same number gives the same picture.
QImage handwritten(const QString &word, int number);
