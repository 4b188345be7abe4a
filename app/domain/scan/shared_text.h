#pragma once
#include "platform/state/stored_name.h"

enum class SharedTextKind { word, sentence };

struct SharedText
{
    SharedTextKind kind;
    QString text; // without compatibility characters and the space around it
};

// Whether a text from another program is a single word, to be added, or more, to be scanned for words.
SharedText classifySharedText(const QString &text);

// What the program that shares something takes it for.
enum class ShareMode { image, word, text };
template <>
inline constexpr std::array storedNames<ShareMode>{"image", "word", "text"};

struct ShareDestination
{
    QString location;
    QString extra = {}; // the text that goes with it; empty when the location says it
    bool operator==(const ShareDestination &) const = default;
};

// Where a text from elsewhere belongs: with the new words, or in the scan.
ShareDestination shareTextDestination(const QString &text, std::optional<ShareMode> mode = {});
