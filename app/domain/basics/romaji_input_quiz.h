#pragma once
#include "app/domain/basics/drill.h"

#include <QRandomGenerator>

// Shows kana to be typed in romaji.
QList<DrillQuestion> buildRomajiInputQuiz(QRandomGenerator &random);
