#pragma once
#include "platform/state/notifier.h"

// Something the user starts and waits for, without a result to keep: it rests, runs, or has failed.
struct Done
{
    bool operator==(const Done &) const = default;
};
using ActionState = AsyncValue<Done>;

// A view model of one such action. A form disables its button while `state.loading`, and shows what `state.failure`
// means until the next attempt:
//
//     Reply LoginViewModel::submit(const QString &email, const QString &password)
//     {
//         return run([=, this] { return ref.notifier(authControllerProvider).signIn(email, password); });
//     }
class ActionNotifier : public Notifier<ActionState>
{
public:
    ActionState build() override { return ActionState::data({}); }

protected:
    // The task fails as the action does, so that whoever waits can tell the user.
    template <typename F>
    auto run(F action) -> std::invoke_result_t<F>
    {
        setState(ActionState::waiting());
        try {
            const auto task = action();
            co_await task;
            setState(ActionState::data({}));
            co_return task.result();
        } catch (...) {
            setState(ActionState::failed(std::current_exception()));
            throw;
        }
    }
};
