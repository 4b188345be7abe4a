#include "app/domain/chat/archived_chat.h"

#include "app/domain/chat/chat_records.h"
#include "app/domain/chat/json_member.h"
#include "app/domain/chat/text_pieces.h"

namespace {

constexpr qsizetype longestMessage = 65536;
constexpr qsizetype largestPart = 98304;
constexpr qsizetype mostMessages = 50;
constexpr int fragmentLength = 4096; // characters

class Parts
{
public:
    void add(const Json &message)
    {
        const QByteArray text = jsonText(message);
        const qsizetype size = text.size() + 1;
        if (size > longestMessage)
            return addFragments(message, text);
        if (m_open.size() == mostMessages || (!m_open.isEmpty() && m_size + size > largestPart))
            close();
        m_open << text;
        m_size += size;
    }
    QList<QString> finish()
    {
        if (!m_open.isEmpty() || m_closed.isEmpty())
            close();
        return m_closed;
    }

private:
    void close()
    {
        m_closed << QString::fromUtf8('[' + m_open.join(',') + ']');
        m_open.clear();
        m_size = 2;
    }
    void addFragments(const Json &message, const QByteArray &text)
    {
        if (!m_open.isEmpty())
            close();
        const QList<QByteArray> pieces = piecesOf(text, fragmentLength);
        for (qsizetype index = 0; index < pieces.size(); ++index) {
            Json fragment;
            JsonWriter writer(fragment);
            writer.add("fragmentOf", message.at("id"));
            writer.add("index", qint64(index));
            writer.add("total", qint64(pieces.size()));
            writer.add("text", QString::fromUtf8(pieces[index]));
            m_open << jsonText(fragment);
            close();
        }
    }

    QList<QString> m_closed;
    QByteArrayList m_open;
    qsizetype m_size = 2; // with the brackets
};

// Puts the messages together again.
class Messages
{
public:
    void add(const Json &item)
    {
        objectIn(item);
        if (const auto of = item.find("fragmentOf"); of != item.end() && !of->is_null())
            return addFragment(item);
        if (m_next > 0)
            throw JsonFormatError("Incomplete message fragment");
        m_messages.push_back(item);
    }
    Json finish(int count)
    {
        if (m_next > 0 || qsizetype(m_messages.size()) != count)
            throw JsonFormatError("Archive session is incomplete");
        return std::move(m_messages);
    }

private:
    void addFragment(const Json &fragment)
    {
        QString of, text;
        JsonReader reader(fragment, "fragment");
        reader.required("fragmentOf", of);
        reader.required("text", text);
        const auto index = wholeNumberMember(fragment, "index"), total = wholeNumberMember(fragment, "total");
        if (m_next == 0) {
            m_of = of;
            m_total = total;
            m_text.clear();
        }
        if (!total || of != m_of || total != m_total || index != m_next)
            throw JsonFormatError("Message fragment changed");
        m_text += text;
        if (++m_next != *m_total)
            return;
        const Json message = parseJson(m_text.toUtf8());
        objectIn(message);
        if (textMember(message, "id") != m_of)
            throw JsonFormatError("Message identity changed");
        m_messages.push_back(message);
        m_next = 0;
    }

    Json m_messages = Json::array();
    qint64 m_next = 0; // the index of the fragment to come; 0 while none is open
    std::optional<qint64> m_total;
    QString m_of;
    QString m_text;
};

} // namespace

ArchivedChat archivedChat(const Json &session)
{
    Json metadata = canonicalJson(session);
    const Json messages = std::move(metadata["messages"]);
    metadata.erase("messages");
    Parts parts;
    for (const Json &message : messages)
        parts.add(message);
    return {.metadata = QString::fromUtf8(jsonText(metadata)),
            .parts = parts.finish(),
            .messageCount = int(messages.size()),
            .digest = jsonDigest(session)};
}

Json sessionFromArchive(const ArchivedChat &chat, const QString &sessionKey)
{
    Json session = parseJson(chat.metadata.toUtf8());
    objectIn(session);
    if (textMember(session, "sessionKey") != sessionKey)
        throw JsonFormatError("Archive session key mismatch");
    Messages messages;
    for (const QString &part : chat.parts) {
        const Json items = parseJson(part.toUtf8());
        for (const Json &item : listIn(items))
            messages.add(item);
    }
    session["messages"] = messages.finish(chat.messageCount);
    return session;
}
