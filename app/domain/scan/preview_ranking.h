#pragma once
#include "app/domain/scan/extracted_word.h"

#include <QSet>

// The words as the learner most likely wants them, those that he has already at the end. Repetitions, fragments of
// other words and doubtful ones are gone. `segmented` are those that the segmentation itself has named.
QList<ExtractedWord> rerankWords(const QList<ExtractedWord> &words, const QSet<QString> &owned,
                                 const QSet<QString> &segmented);

QList<ExtractedWord> dropUnresolved(QList<ExtractedWord> words, const QSet<QString> &owned);
