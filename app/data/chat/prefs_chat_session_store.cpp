#include "app/data/chat/prefs_chat_session_store.h"

#include "app/data/chat/sealed_text.h"
#include "app/domain/chat/chat_records.h"
#include "platform/storage/preference_store.h"

using namespace Qt::StringLiterals;

namespace {

const auto indexKey = u"chat_sessions_index_v2"_s;
const auto oldestKey = u"chat_session_v1"_s; // never read any more
constexpr qsizetype mostRows = 60;
constexpr qsizetype mostSessions = 30;

QString rowsKey(const QString &sessionKey) { return u"chat_session_v2:"_s + sessionKey; }

// None for what isn't a list.
Json listAt(const PreferenceStore &preferences, const QString &key)
{
    try {
        Json list = parseJson(preferences.read<QString>(key).value_or(QString()).toUtf8());
        if (list.is_array())
            return list;
    } catch (const JsonError &) {
        // as good as empty
    }
    return Json::array();
}

template <typename E>
E nameIn(const QString &text)
{
    const auto value = fromName<E>(text);
    if (!value)
        throw JsonFormatError("unknown name");
    return *value;
}

template <typename T>
std::optional<T> whenReadable(const Json &item, const std::function<T(const Json &)> &read)
{
    try {
        if (item.is_object())
            return read(item);
    } catch (const ChatCryptoError &) {
        // sealed with another key
    } catch (const JsonError &) {
        // damaged
    }
    return {};
}

Json entryOf(const ChatSessionMeta &session, const QByteArray &key)
{
    Json entry;
    JsonWriter writer(entry, 8);
    writer.add("key", session.key);
    writer.add("title", sealText(session.title, key));
    writer.add("scopeKind", nameOf(session.scopeKind));
    writer.add("entityId", session.entityId);
    writer.add("updatedAt", session.updatedAt);
    writer.add("messageCount", session.messageCount);
    writer.add("titleOrigin", nameOf(session.titleOrigin));
    writer.add("titleGenerationAttempted", session.titleGenerationAttempted);
    return entry;
}

ChatSessionMeta sessionOf(const Json &entry, const QByteArray &key)
{
    ChatSessionMeta session;
    QString title, scope;
    std::optional<Json> count, origin, attempted;
    JsonReader reader(entry, "session");
    reader.required("key", session.key);
    reader.required("title", title);
    reader.required("scopeKind", scope);
    reader.optional("entityId", session.entityId);
    reader.required("updatedAt", session.updatedAt);
    reader.optional("messageCount", count);
    reader.optional("titleOrigin", origin);
    reader.optional("titleGenerationAttempted", attempted);
    if (!count || !count->is_number_integer())
        throw JsonTypeError("messageCount is no integer");
    readJson(*count, session.messageCount);
    session.scopeKind = nameIn<ChatScopeKind>(scope);
    session.title = openText(title, key);
    session.titleOrigin = ChatTitleOrigin::legacy;
    if (origin && origin->is_string())
        session.titleOrigin = fromName<ChatTitleOrigin>(QString::fromStdString(*origin)).value_or(session.titleOrigin);
    session.titleGenerationAttempted = attempted == Json(true);
    return session;
}

QString sealedMessageBlob(const ChatMessage &row, const QByteArray &key)
{
    Json content = Json::array();
    for (const ChatContentBlock &block : row.content)
        content.push_back(chatBlockToJson(block, LocaleSettings::instance().currentLocale()));
    Json blob;
    JsonWriter writer(blob, 2);
    writer.add("content", content);
    writer.add("errorMessage", row.errorMessage);
    return sealText(QString::fromUtf8(jsonText(blob)), key);
}

Json entryOf(const ChatMessage &row, const QString &blob)
{
    Json entry;
    JsonWriter writer(entry, 9);
    writer.add("id", row.id);
    writer.add("sessionId", row.sessionId);
    writer.add("role", nameOf(row.role));
    writer.add("blob", blob);
    writer.add("status", nameOf(row.status));
    writer.add("createdAt", row.createdAt);
    writer.add("errorCode", row.errorCode);
    if (row.engine)
        writer.add("engine", nameOf(*row.engine));
    if (row.model)
        writer.add("model", *row.model);
    return entry;
}

ChatRow rowOf(const Json &entry, const QByteArray &key)
{
    ChatMessage row;
    QString role, status, blob;
    std::optional<Json> engine, model;
    JsonReader reader(entry, "message");
    reader.required("id", row.id);
    reader.required("sessionId", row.sessionId);
    reader.required("role", role);
    reader.required("blob", blob);
    reader.required("status", status);
    reader.required("createdAt", row.createdAt);
    reader.optional("errorCode", row.errorCode);
    reader.optional("engine", engine);
    reader.optional("model", model);
    row.role = nameIn<ChatRole>(role);
    row.status = nameIn<ChatMessageStatus>(status);
    if (engine && engine->is_string())
        row.engine = fromName<ChatEngineKind>(QString::fromStdString(*engine));
    if (model && model->is_string())
        row.model = QString::fromStdString(*model);

    const Json sealed = parseJson(openText(blob, key).toUtf8());
    std::optional<Json> content;
    JsonReader opened(sealed, "blob");
    opened.optional("content", content);
    opened.optional("errorMessage", row.errorMessage);
    for (const Json &item : content && content->is_array() ? *content : Json::array()) {
        if (const auto block = item.is_object() ? chatBlockFromJson(item) : std::nullopt)
            row.content << *block;
    }
    return chatRow(std::move(row));
}

bool hasKey(const QList<ChatSessionMeta> &sessions, const QString &key)
{
    return std::ranges::find(sessions, key, &ChatSessionMeta::key) != sessions.end();
}

} // namespace

PrefsChatSessionStore::PrefsChatSessionStore(std::shared_ptr<PreferenceStore> preferences,
                                             std::optional<QByteArray> dataKey)
    : m_preferences(std::move(preferences)), m_dataKey(std::move(dataKey))
{}

QList<ChatSessionMeta> PrefsChatSessionStore::readIndex()
{
    const QString text = m_preferences->read<QString>(indexKey).value_or(QString());
    if (!m_dataKey || text.isEmpty())
        return {};
    if (text == m_indexText)
        return m_index;
    QList<ChatSessionMeta> sessions;
    for (const Json &item : listAt(*m_preferences, indexKey)) {
        if (const auto session =
                whenReadable<ChatSessionMeta>(item, [this](const Json &entry) { return sessionOf(entry, *m_dataKey); }))
            sessions << *session;
    }
    std::ranges::sort(sessions, {}, inListOrder);
    m_indexText = text;
    return m_index = sessions;
}

Task<> PrefsChatSessionStore::writeIndex(QList<ChatSessionMeta> sessions)
{
    Json entries = Json::array();
    for (const ChatSessionMeta &session : sessions)
        entries.push_back(entryOf(session, *m_dataKey));
    return m_preferences->write(indexKey, QString::fromUtf8(jsonText(entries)));
}

Task<QList<ChatSessionMeta>> PrefsChatSessionStore::sessionIndex() { co_return readIndex(); }

Task<bool> PrefsChatSessionStore::hasSession(QString sessionKey) { co_return hasKey(readIndex(), sessionKey); }

Task<ChatRows> PrefsChatSessionStore::load(QString sessionKey)
{
    ChatRows rows;
    if (!m_dataKey)
        co_return rows;
    for (const Json &item : listAt(*m_preferences, rowsKey(sessionKey))) {
        if (const auto row =
                whenReadable<ChatRow>(item, [this](const Json &entry) { return rowOf(entry, *m_dataKey); }))
            rows << *row;
    }
    co_return rows;
}

Task<> PrefsChatSessionStore::save(QString sessionKey, ChatRows rows)
{
    if (!m_dataKey)
        co_return;
    rows = rows.last(std::min(mostRows, rows.size()));
    QHash<QString, std::pair<ChatRow, QString>> sealed;
    Json entries = Json::array();
    for (const ChatRow &row : rows) {
        const auto before = m_sealed.value(row->id);
        const QString blob = before.first == row ? before.second : sealedMessageBlob(*row, *m_dataKey);
        sealed.insert(row->id, {row, blob});
        entries.push_back(entryOf(*row, blob));
    }
    co_await m_preferences->write(rowsKey(sessionKey), QString::fromUtf8(jsonText(entries)));
    m_sealed = std::move(sealed);
    QList<ChatSessionMeta> sessions = readIndex();
    for (ChatSessionMeta &session : sessions) {
        if (session.key == sessionKey) {
            session.updatedAt = DateTime(QDateTime::currentDateTime());
            session.messageCount = int(rows.size());
        }
    }
    co_await writeIndex(sessions);
}

Task<> PrefsChatSessionStore::ensureSession(QString sessionKey, ChatScopeKind scope, QString title,
                                            std::optional<QString> entityId)
{
    QList<ChatSessionMeta> sessions = readIndex();
    if (!m_dataKey || hasKey(sessions, sessionKey))
        co_return;
    sessions << ChatSessionMeta{.key = sessionKey,
                                .title = title,
                                .scopeKind = scope,
                                .entityId = entityId,
                                .updatedAt = DateTime(QDateTime::currentDateTime())};
    if (sessions.size() > mostSessions) {
        // The general conversation stays, and of the others the latest.
        std::ranges::sort(sessions, {}, [](const ChatSessionMeta &session) {
            return std::pair(session.key != u"general", session.updatedAt.microsecondsSinceEpoch());
        });
        const qsizetype first = sessions.first().key == u"general" ? 1 : 0;
        while (sessions.size() > mostSessions)
            co_await m_preferences->remove(rowsKey(sessions.takeAt(first).key));
    }
    co_await writeIndex(sessions);
}

Task<bool> PrefsChatSessionStore::change(QString sessionKey, std::function<bool(ChatSessionMeta &)> change)
{
    QList<ChatSessionMeta> sessions = readIndex();
    const auto session = std::ranges::find(sessions, sessionKey, &ChatSessionMeta::key);
    if (session == sessions.end() || !change(*session))
        co_return false;
    session->titleGenerationAttempted = true;
    co_await writeIndex(sessions);
    co_return true;
}

Task<> PrefsChatSessionStore::renameSession(QString sessionKey, QString title)
{
    co_await change(sessionKey, [title](ChatSessionMeta &session) {
        session.title = title;
        session.titleOrigin = ChatTitleOrigin::manual;
        return true;
    });
}

Task<bool> PrefsChatSessionStore::reserveAutomaticTitle(QString sessionKey)
{
    return change(sessionKey, [](ChatSessionMeta &session) {
        return session.titleOrigin == ChatTitleOrigin::initial && !session.titleGenerationAttempted;
    });
}

Task<bool> PrefsChatSessionStore::completeAutomaticTitle(QString sessionKey, QString title)
{
    return change(sessionKey, [title](ChatSessionMeta &session) {
        if (title.trimmed().isEmpty() || session.titleOrigin != ChatTitleOrigin::initial ||
            !session.titleGenerationAttempted)
            return false;
        session.title = title;
        session.titleOrigin = ChatTitleOrigin::automatic;
        return true;
    });
}

Task<> PrefsChatSessionStore::clear()
{
    QStringList keys = m_preferences->keys();
    keys.removeIf([](const QString &key) { return !key.startsWith(rowsKey({})); });
    return m_preferences->removeAll(keys << indexKey << oldestKey);
}

Task<> PrefsChatSessionStore::discardLegacyIfPresent()
{
    if (m_preferences->contains(oldestKey))
        co_await m_preferences->remove(oldestKey);
}

bool PrefsChatSessionStore::hasStoredSessions() const { return !listAt(*m_preferences, indexKey).empty(); }
