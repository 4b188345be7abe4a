#pragma once
#include "app/ui/assistant/view_model/assistant_state.h"
#include "platform/state/provider.h"
#include "platform/state/reply.h"

class OpenConversation;

// The assistant's one open conversation, which its tab and its sheets share. Its user's alone: the next user begins
// with nothing of it.
class AssistantViewModel : public AsyncNotifier<AssistantState>
{
    Q_OBJECT
public:
    Task<AssistantState> build() override;

    // Answers the message, or queues it while something runs. Ends when its turn has. What cannot be sent is a draft
    // again. Without a scope it is about what the learner has before them.
    Task<> sendMessage(QString text, QList<AcceptedAttachment> attachments = {}, bool webSearch = false,
                       ChatScope scope = {});
    Q_INVOKABLE Reply send(const QString &text, const QVariant &attachments, bool webSearch, const QVariant &scope)
    {
        return sendMessage(text, attachments.value<QList<AcceptedAttachment>>(), webSearch, scope.value<ChatScope>());
    }
    Q_INVOKABLE void cancel();                        // the running turn
    Q_INVOKABLE Reply resend(const QString &replyId); // the last question, after a failed or stopped reply

    // At once while nothing runs, else after everything that was written before. Loading it takes a moment, in which
    // messages still go to the conversation that the learner sees: send one for this conversation once the state shows
    // it. Fails when it can't be read: the one that is open stays.
    Reply openSession(ChatScope scope, QString sessionKey);
    void resumeLastConversation();

    // Proposed changes, by their place in AssistantState::actions
    Q_INVOKABLE void selectAction(int index, bool selected);
    Q_INVOKABLE Reply confirmActions();
    Q_INVOKABLE Reply cancelActions();

private:
    std::shared_ptr<OpenConversation> m_open;
};
extern const NotifierProvider<AssistantViewModel> assistantViewModelProvider;
