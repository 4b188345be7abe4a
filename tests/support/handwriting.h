#pragma once
#include <QHash>
#include <QImage>
#include <QPolygonF>

// Words that learners write, one letter or a few.
const QStringList &wordsToWrite();

// A word's strokes as a hand writes them, in letters 109 wide. The same number gives the same strokes.
QList<QPolygonF> strokesByHand(const QString &word, int number);

// A word as a hand writes it, in a picture without its strokes. The same number gives the same picture.
QImage handwritten(const QString &word, int number);

// Letters that three people wrote, each in their own way, in a square of 100: one neatly, one in haste with strokes
// joined, and a learner with some in another order.
const QHash<QString, QList<QPolygonF>> &lettersByHand();
