#pragma once
#include "platform/async/task.h"

class QThread;

// Speaks with the voices of the operating system. Reaching them takes seconds on some systems, so they are asked for
// at the first word, and live on a thread of their own.
class SystemSpeech
{
public:
    SystemSpeech();
    ~SystemSpeech();
    SystemSpeech(const SystemSpeech &) = delete;
    SystemSpeech &operator=(const SystemSpeech &) = delete;

    // Ends when the system has taken the text, in place of what it still said. Throws when no voice speaks the
    // language, a tag such as "ja-JP", or when the system doesn't answer.
    Task<> speak(const QString &text, const QString &language);

private:
    class Voices;
    QThread *m_thread;
    Voices *m_voices;
};
