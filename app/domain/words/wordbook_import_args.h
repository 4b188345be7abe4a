#pragma once
#include "api/wordbook.h"

// What the screen that imports a shared wordbook is opened with, beside its location.
struct WordbookImportArgs
{
    SharedWordbookResponse wordbook;
    bool subscribed = false;
    bool operator==(const WordbookImportArgs &) const = default;
};
Q_DECLARE_METATYPE(WordbookImportArgs)
