#pragma once
#include <QString>

#include <exception>

// The code that a failure of any part of reading a game carries; `otherwise` for one without.
QString gameFailureCode(const std::exception_ptr &failure, const QString &otherwise);

// Whether the code only says that the recognizer was busy, or that a capture was called off.
bool isOfTheMoment(const QString &code);
