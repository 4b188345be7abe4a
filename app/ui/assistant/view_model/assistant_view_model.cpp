#include "app/ui/assistant/view_model/assistant_view_model.h"

#include "app/data/auth/auth_controller.h"
#include "app/domain/chat/assistant_activity.h"
#include "app/domain/new_id.h"
#include "app/ui/assistant/view_model/open_conversation.h"

constinit const NotifierProvider<AssistantViewModel> assistantViewModelProvider{};

Task<AssistantState> AssistantViewModel::build()
{
    ref.watch(userWorkProvider);
    const auto open = std::make_shared<OpenConversation>(
        ref, [this](AsyncValue<AssistantState> state) { setState(std::move(state)); });
    ref.onDispose([open] { open->end(); });
    ref.listen(conversationsFromElsewhereProvider, [open](int, int) { open->catchUp().detach(); });
    ref.notifier(authControllerProvider).setLastWork([held = std::weak_ptr(open)] {
        const auto open = held.lock();
        return open ? open->finish() : Task<>::ready();
    });
    m_open = open;
    return open->load();
}

Task<> AssistantViewModel::sendMessage(QString text, QList<AcceptedAttachment> attachments, bool webSearch,
                                       ChatScope scope)
{
    return m_open->send({.id = newId(),
                         .text = std::move(text),
                         .attachments = std::move(attachments),
                         .webSearch = webSearch,
                         .scope = std::move(scope)});
}
void AssistantViewModel::cancel() { m_open->stopTurn(); }
Reply AssistantViewModel::resend(const QString &replyId) { return m_open->resend(replyId); }

Reply AssistantViewModel::openSession(ChatScope scope, QString sessionKey)
{
    return m_open->open(std::move(scope), std::move(sessionKey));
}
void AssistantViewModel::resumeLastConversation() { m_open->openLast().detach(); }

void AssistantViewModel::selectAction(int index, bool selected) { m_open->select(index, selected); }
Reply AssistantViewModel::confirmActions() { return m_open->confirm(); }
Reply AssistantViewModel::cancelActions() { return m_open->cancelActions(); }
