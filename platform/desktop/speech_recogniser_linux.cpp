#include "platform/desktop/speech_recogniser.h"

std::shared_ptr<SpeechRecogniser> systemSpeechRecogniser() { return nullptr; }
