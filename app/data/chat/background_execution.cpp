#include "app/data/chat/background_execution.h"

#include "platform/channels/channels_provider.h"

static const auto channel = u"tamiro/assistant_background"_s;

constinit const Provider<std::shared_ptr<AssistantBackgroundExecution>> assistantBackgroundExecutionProvider{
    [](Ref ref) { return std::make_shared<AssistantBackgroundExecution>(ref.watch(channelsProvider)); }};

AssistantBackgroundExecution::AssistantBackgroundExecution(std::shared_ptr<Channels> channels)
    : m_channels(std::move(channels)), m_listening(m_channels->listen(channel, [this](const QVariantMap &event) {
          if (event[u"method"_s] != u"expired"_s)
              return;
          if (const auto expired = m_turns.take(event[u"turnId"_s].toString()).expired)
              expired();
      }))
{}

Task<> AssistantBackgroundExecution::begin(QString turnId, std::function<void()> expired)
{
    const int registration = ++m_registrations;
    m_turns.insert(turnId, {registration, std::move(expired)});
    const bool isGranted = co_await ask(u"begin"_s, turnId);
    if (!isGranted && m_turns.value(turnId).registration == registration)
        m_turns.remove(turnId);
}

Task<> AssistantBackgroundExecution::end(QString turnId)
{
    if (m_turns.remove(turnId))
        co_await ask(u"end"_s, turnId);
}

Task<bool> AssistantBackgroundExecution::ask(QString method, QString turnId)
{
    try {
        co_return (co_await m_channels->call(channel, method, {{u"turnId"_s, turnId}})).toBool();
    } catch (const ChannelFailure &) {
        co_return false;
    }
}
