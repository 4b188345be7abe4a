#pragma once
#include "app/data/game/game_ai.h"

// What a model does by itself stays on for as long as this is held, and only with what it was switched on with: `ended`
// is called as soon as the key, the model or a consent changes. None when the user lacks one of them.
using AiSwitch = std::shared_ptr<void>;
inline AiSwitch switchedOn(const Ref &ref, const Provider<std::optional<GameAiConfiguration>> &configuration,
                           std::function<void()> ended)
{
    if (!ref.read(configuration))
        return nullptr;
    return ref.container().listen(configuration, [ended = std::move(ended)](const auto &, const auto &) { ended(); });
}
