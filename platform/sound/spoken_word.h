#pragma once
#include <QString>

// What a voice that takes no readings is given for a word: its reading where voices may misread the word itself, such
// as 辛い (からい) as つらい. Other words are given as they are written, since many would lose their melody in kana.
QString spokenWord(const QString &term, const QString &reading);
