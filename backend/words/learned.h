#pragma once
#include "backend/server/database.h"

// How far a learner has come with a word: the table `learned_words`. This does not stand with the word
// itself, because a learner also studies the words of subscribed wordbooks, which belong to somebody else.
//   select words.*, mastered_at, coalesce(leech, 0) as leech from words
//   left join learned_words on word_id = words.id and learned_words.user_id = ? …
bool isMastered(Database &db, const std::string &userId, const std::string &wordId);
void setMastered(Database &db, const std::string &userId, const std::string &wordId,
                 const std::optional<std::string> &at); // none: the word is active again
void setLeech(Database &db, const std::string &userId, const std::string &wordId, bool leech);
void forgetLearned(Database &db, const std::string &userId);
