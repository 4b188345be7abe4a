#pragma once
#include "backend/server/database.h"

// Entries, kanji and idioms from the dictionary file.
class Dictionary
{
public:
    explicit Dictionary(const std::string &file) {}
};
