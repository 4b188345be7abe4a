#pragma once
#include "platform/state/action.h"
#include "platform/state/provider.h"
#include "platform/state/reply.h"

// Makes a wordbook of which only the name is known.
class NewWordbookViewModel : public ActionNotifier
{
    Q_OBJECT
public:
    // Answers with it, and tells that it is made or why not.
    Q_INVOKABLE Reply create(const QString &name);
};
extern const NotifierProvider<NewWordbookViewModel> newWordbookViewModelProvider;
