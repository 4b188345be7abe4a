#include "platform/sound/speech_service.h"

#ifdef Q_OS_WIN
QString speechServiceAddress() { return {}; }

void surviveEndOfSpeechService() {}
#endif
