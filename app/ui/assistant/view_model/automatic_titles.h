#pragma once
#include "app/data/auth/user_work.h"
#include "app/domain/chat/chat_engine.h"

// Names conversations after their first exchange, with the model that has answered there.
class AutomaticTitles : public KeptAlive
{
public:
    AutomaticTitles(Ref ref, UserWork work);

    // Never fails: a conversation does without a title.
    Task<> make(QString sessionKey, ChatRow question, ChatRow reply, std::shared_ptr<ChatEngine> engine,
                QString language);

private:
    Task<> tryToMake(QString sessionKey, ChatRow question, ChatRow reply, std::shared_ptr<ChatEngine> engine,
                     QString language);
    bool mayAsk(const ChatEngine &engine) const;

    const Ref m_ref;
    const UserWork m_work;
};
