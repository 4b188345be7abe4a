#include "platform/desktop/speech_recogniser.h"

#include <QtGlobal>

#ifdef Q_OS_LINUX
std::shared_ptr<SpeechRecogniser> systemSpeechRecogniser() { return nullptr; }
#endif
