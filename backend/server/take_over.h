#pragma once
#include <string>

// Tables change as the server grows, and people's data goes on in them: by the columns that both versions have, with a
// copy of what was there beside it. Returns the file; where its data can't be used, it stays as it is, and the reason
// is thrown.
std::string takenOver(const std::string &file);

// Where data of other versions lacks a column that can't be empty, or has it by another name, this query gives the
// rows:
//   static const FormerRows named{"words", "level", "select *, jlpt as level from old.words"};
class FormerRows
{
public:
    FormerRows(const char *table, const char *lackedColumn, const char *query);
};
