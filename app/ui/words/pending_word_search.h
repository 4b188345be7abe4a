#pragma once
#include "app/data/auth/auth_controller.h"

// A text for the words screen to search when it is next shown: a tag that the user chose on a word.
class PendingWordSearch : public Notifier<std::optional<QString>>
{
    Q_OBJECT
public:
    std::optional<QString> build() override
    {
        ref.watch(currentUserIdProvider);
        return {};
    }
    Q_INVOKABLE void ask(const QString &text) { setState(text); }
    Q_INVOKABLE void consume() { setState({}); }
};
extern const NotifierProvider<PendingWordSearch> pendingWordSearchProvider;
