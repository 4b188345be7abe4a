#pragma once
#include <chrono>
#include <memory>

class ProviderContainer;

// Tells `studyRecordProvider` of each new study day for as long as the returned handle lives: once the backend has it,
// whose clock may be behind, and which a machine that has just woken can't reach yet. It is asked again after growing
// pauses, of which the first is given.
[[nodiscard]] std::shared_ptr<void> watchStudyDay(ProviderContainer &container,
                                                  std::chrono::milliseconds firstPause = std::chrono::seconds(5));
