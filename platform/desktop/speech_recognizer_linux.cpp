#include "platform/desktop/speech_recognizer.h"

#include <QtGlobal>

#ifdef Q_OS_LINUX
std::shared_ptr<SpeechRecognizer> systemSpeechRecognizer() { return nullptr; }
#endif
