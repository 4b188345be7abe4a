#pragma once
#include <QString>

// Tells a developer what the assistant is doing; nothing of what is said.
void traceAi(const QString &line);
