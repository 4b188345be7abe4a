#pragma once
#include "platform/channels/game_messages.h"

// Texts as games show them and recognition reads them: no longer than longestGameText.

// Without compatibility characters, needless space, and the gaps that letter-spaced Japanese is read with.
QString normalizeGameOcrText(const QString &text);
// Texts with the same identity count as the same: they differ in spacing only.
QString gameOcrTextIdentity(const QString &text);
bool holdsJapaneseLetter(const QString &text);

QString normalizeGameTerm(const QString &term);
// Whether a normalised term may be looked up as a word.
bool validGameTerm(const QString &term);
// Whether it is only a sound that people make as they speak. Nouns may be spelled like one: え is 絵, too.
bool isFiller(const QString &term, const QString &partOfSpeech);
