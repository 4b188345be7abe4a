#pragma once
#include "tests/support/dialogues.h"

#include <QProcess>
#include <QRect>

// Another program in a window of its own, "Game". F11 makes it fill the screen and back, any other key and any click
// brings the next dialogue, and a mark blinks behind it. The test's main() leaves to `play` what `isAsked` for.
class StandInGame
{
public:
    static constexpr QRect place{40, 200, 1200, 140}; // on the screen
    static Dialogue shown(int number) { return dialogue(DialogueKind::Plain, 30, number); }

    StandInGame(); // is there when this returns
    ~StandInGame();

    static QString window(); // as xdotool takes it
    static bool isAsked(int argc, char **argv);
    static int play(int argc, char **argv);

private:
    QProcess m_process;
};
