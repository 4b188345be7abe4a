#pragma once
#include "platform/async/task.h"

#include <QHash>
#include <QMutex>
#include <QStringList>
#include <QThreadPool>

#include <optional>
#include <variant>
#include <vector>

class Database;

using PreferenceValue = std::variant<bool, qint64, double, QString, QStringList>;

// Small values by key, kept in one SQLite file. All of them are held in memory: reading is immediate, and
// what was just written reads back at once. Writing happens on a thread of the store's own, since a commit
// waits for the disk (1 to 20 ms); writes made meanwhile share the next commit.
class PreferenceStore
{
public:
    // Without a folder the values last as long as the store.
    explicit PreferenceStore(const QString &folder = {});
    ~PreferenceStore(); // ends the writes under way

    // Nothing when the key is absent or holds a value of another type.
    template <typename T>
    std::optional<T> read(const QString &key) const
    {
        const auto found = m_memory->values.constFind(key);
        const T *value = found == m_memory->values.cend() ? nullptr : std::get_if<T>(&*found);
        return value ? std::optional<T>(*value) : std::nullopt;
    }
    bool contains(const QString &key) const { return m_memory->values.contains(key); }
    QStringList keys() const { return m_memory->values.keys(); }

    // The value is safe when the task has ended. When it fails, the key holds again what the disk holds.
    Task<> write(const QString &key, PreferenceValue value) { return change(key, std::move(value)); }
    Task<> remove(const QString &key) { return change(key, {}); }
    Task<> removeAll(const QStringList &keys);

    // The present values, in a store without a file.
    std::shared_ptr<PreferenceStore> copyInMemory() const;

    // What was wrong with the file when it was opened, for the log; empty when all was well. A damaged file
    // is kept under another name and the store starts empty. When there can be no file at all, values are
    // held in memory and every write fails.
    const QString &problem() const { return m_problem; }

private:
    struct Change
    {
        QString key;
        std::optional<PreferenceValue> value;
        Completer<> written;
    };
    struct Memory
    {
        struct Unwritten
        {
            int writes = 0;
            std::optional<PreferenceValue> onDisk;
        };
        QHash<QString, PreferenceValue> values;
        QHash<QString, Unwritten> unwritten;

        void put(const QString &key, const std::optional<PreferenceValue> &value);
        void settle(const Change &change, bool succeeded);
    };

    void open(const QString &path);
    void load(const QString &path);
    Task<> change(const QString &key, std::optional<PreferenceValue> value);
    void writeQueued();
    void writeToDisk(const std::vector<Change> &changes);

    const std::shared_ptr<Memory> m_memory = std::make_shared<Memory>(); // the last writes may end after the store
    QString m_problem;
    std::unique_ptr<Database> m_database; // the writing thread's, once it is open
    QMutex m_queueLock;
    std::vector<Change> m_queue;
    QThreadPool m_writer;
};
