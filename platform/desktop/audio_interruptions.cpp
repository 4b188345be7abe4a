#include "platform/desktop/audio_interruptions.h"

std::shared_ptr<void> watchAudioInterruptions(std::function<void()>) { return nullptr; }
