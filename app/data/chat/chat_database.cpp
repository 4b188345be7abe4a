#include "app/data/chat/chat_database.h"

#include "app/data/local/stores.h"

#include <QDir>

using namespace Qt::StringLiterals;

static const QString fileName = u"conversations.db"_s;

ChatDatabase::ChatDatabase(const QString &folder) : m_folder(folder) { m_thread.setMaxThreadCount(1); }

ChatDatabase::~ChatDatabase() { m_thread.waitForDone(); }

Task<> ChatDatabase::clear(const QString &owner)
{
    return with(owner, [this](PagedChatPersistence &conversations) {
        conversations.clear();
        m_database->clearJournal();
        if (m_folder.isEmpty())
            return;
        // What was set aside holds conversations, too.
        QDir folder(m_folder);
        for (const QString &damaged : folder.entryList({u"conversations.damaged-*"_s}))
            folder.remove(damaged);
    });
}

PagedChatPersistence &ChatDatabase::conversationsOf(const QString &owner)
{
    if (!m_database)
        open();
    return m_conversations.try_emplace(owner, *m_database, owner).first->second;
}

void ChatDatabase::open()
{
    if (!m_folder.isEmpty())
        QDir().mkpath(m_folder);
    auto database = std::make_unique<Database>(m_folder.isEmpty() ? u":memory:"_s : QDir(m_folder).filePath(fileName));
    database->keepSafely();
    // With row numbers, so that the keys lie together, apart from the long texts.
    database->run("CREATE TABLE IF NOT EXISTS entries (number INTEGER PRIMARY KEY, key TEXT UNIQUE, value)");
    m_database = std::move(database);
}

void ChatDatabase::replaceDamaged()
{
    m_conversations.clear();
    m_database.reset();
    const QString damaged = m_folder.isEmpty() ? QString() : setDatabaseAside(QDir(m_folder).filePath(fileName));
    if (damaged.isEmpty())
        throw std::runtime_error("The conversations are damaged and cannot be set aside");
    qWarning("[chat] damaged conversations set aside as %s", qPrintable(damaged));
    open();
    const QString source = QDir(m_folder).filePath(damaged);
    try {
        copyFrom(source);
    } catch (...) {
        // The disk may be full: what there is gets its old name back, for the next try.
        m_database.reset();
        for (const QString &part : {QString(), u"-wal"_s, u"-shm"_s}) {
            QFile::remove(QDir(m_folder).filePath(fileName) + part);
            QFile::rename(source + part, QDir(m_folder).filePath(fileName) + part);
        }
        throw;
    }
}

void ChatDatabase::copyFrom(const QString &damaged)
{
    qint64 last = 0;
    int unreadable = 0;
    std::unique_ptr<Database> source;
    m_database->transaction([&] {
        while (unreadable < 1000) {
            try {
                if (!source)
                    source = std::make_unique<Database>(damaged);
                source->query(
                    "SELECT number, key, value FROM entries WHERE number > ? ORDER BY number",
                    [&](DatabaseRow row) {
                        last = row.integer(0);
                        m_database->run("INSERT OR IGNORE INTO entries VALUES (?, ?, ?)", last, row.text(1),
                                        row.bytes(2));
                    },
                    last);
                return;
            } catch (const DatabaseFailure &failure) {
                if (!failure.isDamage())
                    throw;
                ++last; // what lies on a damaged page is skipped
                ++unreadable;
            }
        }
    });
}

constinit const Provider<std::shared_ptr<ChatDatabase>> chatDatabaseProvider{
    [](Ref ref) { return std::make_shared<ChatDatabase>(ref.watch(localDataFolderProvider)); }};
