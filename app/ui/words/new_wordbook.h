#pragma once
#include "platform/state/action.h"
#include "platform/state/provider.h"
#include "platform/state/reply.h"

// Asks what a new wordbook is to be called, and makes it.
class NewWordbookViewModel : public ActionNotifier
{
    Q_OBJECT
public:
    // Its identifier, or an empty one when the user changed their mind.
    Task<QString> askAndCreate();
    Q_INVOKABLE Reply ask() { return askAndCreate(); }
};
extern const NotifierProvider<NewWordbookViewModel> newWordbookViewModelProvider;
