#include "platform/storage/database.h"

#include "platform/storage/files.h"

#include <QDateTime>
#include <QDir>

#include <sqlite3.h>

bool DatabaseFailure::isDamage() const
{
    switch (code & 0xff) {
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
    case SQLITE_ERROR: // the file is sound but holds other tables than ours
        return true;
    default:
        return false;
    }
}

DatabaseRow::Type DatabaseRow::type(int column) const
{
    switch (sqlite3_column_type(m_statement, column)) {
    case SQLITE_INTEGER:
        return Type::Integer;
    case SQLITE_FLOAT:
        return Type::Real;
    case SQLITE_TEXT:
        return Type::Text;
    case SQLITE_BLOB:
        return Type::Bytes;
    default:
        return Type::Null;
    }
}
qint64 DatabaseRow::integer(int column) const { return sqlite3_column_int64(m_statement, column); }
double DatabaseRow::real(int column) const { return sqlite3_column_double(m_statement, column); }
QByteArray DatabaseRow::bytes(int column) const
{
    const void *bytes = sqlite3_column_blob(m_statement, column); // before asking for its size
    return {static_cast<const char *>(bytes), sqlite3_column_bytes(m_statement, column)};
}

static QByteArray fileOf(const QString &path)
{
#ifdef Q_OS_WIN
    if (path != u":memory:"_s)
        return longWindowsPath(path).toUtf8();
#endif
    return path.toUtf8();
}

Database::Database(const QString &path) : m_connection(nullptr, &sqlite3_close)
{
    sqlite3 *connection = nullptr;
    const int result = sqlite3_open(fileOf(path).constData(), &connection);
    m_connection.reset(connection);
    if (!connection)
        throw DatabaseFailure(SQLITE_NOMEM, "out of memory");
    check(result);
    sqlite3_extended_result_codes(connection, 1);
    sqlite3_busy_timeout(connection, 5000);
}

void Database::keepSafely()
{
    run("PRAGMA locking_mode = EXCLUSIVE"); // before the journal is opened
    run("PRAGMA journal_mode = WAL");
    run("PRAGMA synchronous = FULL");
    run("PRAGMA secure_delete = ON");
}

void Database::clearJournal()
{
    try {
        run("PRAGMA wal_checkpoint(TRUNCATE)");
    } catch (const DatabaseFailure &) {
        // the changes are safe all the same; the next removal clears the journal
    }
}

void Database::transaction(const std::function<void()> &changes)
{
    run("BEGIN IMMEDIATE");
    try {
        changes();
        run("COMMIT");
    } catch (...) {
        if (!sqlite3_get_autocommit(m_connection.get())) // some failures have rolled it back already
            run("ROLLBACK");
        throw;
    }
}

Database::Statement Database::prepare(const char *sql) const
{
    sqlite3_stmt *statement = nullptr;
    check(sqlite3_prepare_v2(m_connection.get(), sql, -1, &statement, nullptr));
    return {statement, &sqlite3_finalize};
}

void Database::execute(sqlite3_stmt *statement, const std::function<void(DatabaseRow)> &row) const
{
    int result = sqlite3_step(statement);
    for (; result == SQLITE_ROW; result = sqlite3_step(statement))
        row(DatabaseRow(statement));
    if (result != SQLITE_DONE)
        check(result);
}

void Database::check(int result) const
{
    if (result != SQLITE_OK)
        throw DatabaseFailure(result, sqlite3_errmsg(m_connection.get()));
}

void Database::bind(sqlite3_stmt *statement, int position, double value) const
{
    check(sqlite3_bind_double(statement, position, value));
}
void Database::bind(sqlite3_stmt *statement, int position, const QString &value) const
{
    const QByteArray text = value.toUtf8();
    check(sqlite3_bind_text64(statement, position, text.constData(), sqlite3_uint64(text.size()), SQLITE_TRANSIENT,
                              SQLITE_UTF8));
}
void Database::bind(sqlite3_stmt *statement, int position, const QByteArray &value) const
{
    check(sqlite3_bind_blob64(statement, position, value.constData(), sqlite3_uint64(value.size()), SQLITE_TRANSIENT));
}
void Database::bindInteger(sqlite3_stmt *statement, int position, qint64 value) const
{
    check(sqlite3_bind_int64(statement, position, value));
}

QString setDatabaseAside(const QString &path)
{
    const QFileInfo file(path);
    const QString time = QDateTime::currentDateTimeUtc().toString(u"yyyyMMdd'T'HHmmsszzz"_s);
    const QString name = u"%1.damaged-%2.db"_s.arg(file.completeBaseName(), time);
    const QString target = file.dir().filePath(name);
    if (!QFile::rename(path, target))
        return {};
    QFile::rename(path + u"-wal"_s, target + u"-wal"_s);
    QFile::remove(path + u"-shm"_s);
    return name;
}
