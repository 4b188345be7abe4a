#pragma once
#include "app/domain/basics/drill.h"

#include <QRandomGenerator>

namespace KanaQuiz {
Q_NAMESPACE
enum Scope { hiragana, katakana, confusables };
Q_ENUM_NS(Scope)
} // namespace KanaQuiz
using KanaQuizScope = KanaQuiz::Scope;
std::optional<KanaQuizScope> kanaQuizScopeFromParam(const QString &text);

QList<DrillQuestion> buildKanaQuiz(QRandomGenerator &random, KanaQuizScope scope);
