#pragma once
#include <functional>
#include <memory>

// Calls `interrupted` whenever another program takes the sound or gives it back, and when the sound would come out of
// other speakers than before, as after headphones were pulled out. Lasts as long as the returned handle.
using AudioInterruptions = std::function<std::shared_ptr<void>(std::function<void()> interrupted)>;

std::shared_ptr<void> watchAudioInterruptions(std::function<void()> interrupted);
