#include "platform/sound/speech_service.h"

#ifdef Q_OS_WIN
QString speechServiceAddress() { return {}; }

bool hasAudioOutputForSpeech() { return true; } // it tells at once

void surviveEndOfSpeechService() {}
#endif
