#pragma once
#include "platform/state/action.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/reply.h"

// Writes down a spoken word for the dictionary search.
class DictationViewModel : public ActionNotifier
{
    Q_OBJECT
    Q_PROPERTY(bool isSupported READ isSupported CONSTANT)
public:
    ActionState build() override;
    bool isSupported() const;
    // Answers the text, or nothing after it has told the user why there is none.
    Q_INVOKABLE Reply listen()
    {
        return run([this] { return transcribe(); });
    }
    Q_INVOKABLE void stop();

private:
    Task<QString> transcribe();

    bool m_isWanted = false;
};
extern const NotifierProvider<DictationViewModel> dictationViewModelProvider;

PROVIDER_WATCHER(Dictation, dictationViewModelProvider);
