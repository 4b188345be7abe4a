#pragma once
#include "backend/server/call.h"

// The dictionary spells some words otherwise from edition to edition, ズボン or 洋袴, and so their entries have other
// ids. What learners have of an entry that isn't there moves to the one of the same word, if there is one. Words also
// take the category that their entry has now.
void moveToPresentEntries(const Backend &backend);

// For the time when this entry of the dictionary, which a word is saved with, is gone.
void rememberEntry(Database &db, const Row &entry);
