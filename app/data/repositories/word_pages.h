#pragma once
#include "api/word.h"
#include "platform/async/task.h"

#include <functional>
#include <limits>

// The first `wanted` words of a list, or all of them, in pages that don't hold up the screen.
Task<WordListResponse> firstWords(std::function<Task<WordListResponse>(int limit, int offset)> pageAt,
                                  int wanted = std::numeric_limits<int>::max());
