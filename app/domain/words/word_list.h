#pragma once
#include <QList>
#include <QString>

#include <optional>

// Which of the user's words a list covers, and in which order. The names are also the backend's words for them.
enum class WordScope { all, active, mastered };
enum class WordSort { newest, alphabetical };

QString nameOf(WordScope scope);
QString nameOf(WordSort sort);
WordScope wordScopeNamed(const QString &name); // all, when there is no such scope
WordSort wordSortNamed(const QString &name);   // newest, when there is no such order

// The JLPT level of a dictionary entry, which its first tag tells: 3 for "jlpt-n3".
std::optional<int> parseJlpt(const QList<QString> &tags);
