#pragma once
#include "app/data/repositories/wordbook_repository.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

// For who finds that the wordbook on screen was deleted on another device: its pages close by themselves.
inline void tellIfGone(Overlays &overlays, const std::exception_ptr &failure)
{
    if (isWordbookGoneError(failure))
        overlays.showTamiroNotice(textOf("wordbooks.wordbookGone"));
}

// As the task. When it fails, the user is told why, or `otherwise`, on whatever screen they are by then.
template <typename T>
Task<T> orToldWhy(const Ref &ref, Task<T> task, TextKey otherwise)
{
    const auto text = [otherwise](const std::exception_ptr &failure) {
        return wordbookErrorMessage(failure, textOf(otherwise));
    };
    return orTold(ref.read(overlaysProvider), std::move(task), text);
}
