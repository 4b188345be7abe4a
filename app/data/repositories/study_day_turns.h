#pragma once
#include <memory>

class ProviderContainer;

// Tells `studyRecordProvider` of each new study day for as long as the returned handle lives.
[[nodiscard]] std::shared_ptr<void> watchStudyDay(ProviderContainer &container);
