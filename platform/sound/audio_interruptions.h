#pragma once
#include <functional>
#include <memory>

// Calls `interrupted` when something else takes the sound or gives it back, and when it would come out of other
// speakers than before, as after headphones were pulled out. Lasts as long as the returned handle.
using AudioInterruptions = std::function<std::shared_ptr<void>(std::function<void()> interrupted)>;

// Desktops mix the sounds of all programs: here only speakers that go away interrupt.
std::shared_ptr<void> watchAudioInterruptions(std::function<void()> interrupted);
