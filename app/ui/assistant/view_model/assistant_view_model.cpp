#include "app/ui/assistant/view_model/assistant_view_model.h"

Task<AssistantState> AssistantViewModel::build() { co_return AssistantState(); }
Task<> AssistantViewModel::sendMessage(QString text, QList<AcceptedAttachment> attachments, bool webSearch)
{
    co_return;
}
void AssistantViewModel::cancel() {}
Reply AssistantViewModel::resend(const QString &replyId) { return Task<>::ready(); }
QList<QueuedMessage> AssistantViewModel::takeReturned() { return {}; }
void AssistantViewModel::openSession(ChatScope scope, QString sessionKey) {}
void AssistantViewModel::resumeLastConversation() {}
void AssistantViewModel::refreshSyncedConversation() {}
void AssistantViewModel::selectAction(int index, bool selected) {}
Reply AssistantViewModel::confirmActions() { return Task<>::ready(); }
Reply AssistantViewModel::cancelActions() { return Task<>::ready(); }

constinit const NotifierProvider<AssistantViewModel> assistantViewModelProvider{};
