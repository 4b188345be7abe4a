#pragma once
#include "app/domain/chat/reply_sources.h"

constexpr unsigned mostColumns = 50; // with more it is no table for readers

// A copy of a reply that the Markdown parser reads as it is meant: what it would misread is covered with letters. What
// is shown comes from the reply itself.
struct ReadableCopy
{
    QString text;
    QList<int> places;         // of each character in the reply, and of its end
    QList<TextRange> formulas; // with their delimiters
};
ReadableCopy readableCopy(const QString &reply, bool isArriving);
