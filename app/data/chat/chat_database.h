#pragma once
#include "app/data/chat/paged_chat_persistence.h"
#include "platform/async/background.h"
#include "platform/async/turns.h"
#include "platform/state/provider.h"
#include "platform/storage/database.h"

#include <map>
#include <set>

// The file that all conversations lie in, with a thread of its own. It is opened at first use. A damaged one is kept
// under another name, and what can still be read of it is taken over.
class ChatDatabase
{
public:
    explicit ChatDatabase(const QString &folder = {}); // none: the conversations last as long as this
    ~ChatDatabase();                                   // ends what is under way

    // Calls `work(conversations)` on the database's thread. It may be called a second time when the file turns out to
    // be damaged.
    template <typename F>
    auto with(const QString &owner, F work) -> Task<std::invoke_result_t<const F &, PagedChatPersistence &>>
    {
        return inBackground(
            [this, owner, work = std::move(work)] { return mending([&] { return work(conversationsOf(owner)); }); },
            m_thread);
    }
    // Removes all of an owner, whatever is damaged. What fails is tried again before every later use, whoever's it is
    // and also after a restart: until then the owner cannot have new conversations.
    Task<> clear(const QString &owner);

    // In which the writes of an owner follow one another. Whoever has the turn must not wait for another one.
    Turns &turnsOf(const QString &owner) { return m_turns[owner]; }

private:
    template <typename F>
    auto mending(const F &work)
    {
        try {
            return work();
        } catch (const DatabaseFailure &failure) {
            if (!failure.isDamage())
                throw;
            replaceDamaged();
            return work();
        }
    }
    PagedChatPersistence &conversationsOf(const QString &owner);
    void open();
    void replaceDamaged();
    void finishSalvage();
    void removeAllOf(const QString &owner);
    void deleteFile();
    QString leavingMark(const QString &owner) const;
    QString path() const;
    QString salvagedPath() const;

    const QString m_folder;
    std::map<QString, Turns> m_turns;

    // The thread's.
    std::unique_ptr<Database> m_database;
    std::map<QString, PagedChatPersistence> m_conversations;
    std::set<QString> m_leaving; // the owners whose conversations are still to be removed

    QThreadPool m_thread;
};

extern const Provider<std::shared_ptr<ChatDatabase>> chatDatabaseProvider;
