#pragma once
#include <QString>

// Where the program listens that speaks for this system, and that may end at any time. Empty where there is none.
QString speechServiceAddress();

// Without an audio output it waits for one, for a quarter of a minute.
bool hasAudioOutputForSpeech();

// Lets this thread, and those it starts, write to it after its end: that fails, and doesn't end this program as well.
void surviveEndOfSpeechService();
