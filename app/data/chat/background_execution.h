#pragma once
#include "platform/state/provider.h"

class Channels;

// Asks the system to let a turn go on while the program is in the background. Where nothing answers, as on a desktop,
// it simply runs on.
class AssistantBackgroundExecution : public KeptAlive
{
public:
    explicit AssistantBackgroundExecution(std::shared_ptr<Channels> channels);

    // `expired` is called when the time that was granted is up.
    Task<> begin(QString turnId, std::function<void()> expired);
    Task<> end(QString turnId);

private:
    Task<bool> ask(QString method, QString turnId);

    struct Turn
    {
        int registration = 0;
        std::function<void()> expired;
    };
    const std::shared_ptr<Channels> m_channels;
    QHash<QString, Turn> m_turns;
    int m_registrations = 0;
    std::shared_ptr<void> m_listening;
};
extern const Provider<std::shared_ptr<AssistantBackgroundExecution>> assistantBackgroundExecutionProvider;
