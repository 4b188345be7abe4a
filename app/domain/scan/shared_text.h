#pragma once
#include <QString>

enum class SharedTextKind { word, sentence };

struct SharedText
{
    SharedTextKind kind;
    QString text; // without compatibility characters and the space around it
};

// Whether a text from another program is a single word, to be added, or more, to be scanned for words.
SharedText classifySharedText(const QString &text);
