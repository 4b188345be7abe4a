#pragma once
#include <QString>

// Which words are practised: those of the wordbook with this identifier, or all active words when it is empty.
using PracticeScope = QString;
