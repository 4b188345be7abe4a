#include "app/domain/chat/provider_stream.h"

#include "app/domain/chat/chat_tools.h"

static qsizetype lineBreakIn(QByteArrayView bytes)
{
    const qsizetype newLine = bytes.indexOf('\n');
    const qsizetype carriageReturn = (newLine < 0 ? bytes : bytes.first(newLine)).indexOf('\r');
    return carriageReturn < 0 ? newLine : carriageReturn;
}

QList<SseEvent> SseDecoder::add(QByteArrayView bytes)
{
    QList<SseEvent> events;
    while (!bytes.isEmpty()) {
        if (std::exchange(m_afterReturn, false) && bytes.front() == '\n') {
            bytes = bytes.sliced(1);
            continue;
        }
        const qsizetype end = lineBreakIn(bytes);
        const QByteArrayView piece = end < 0 ? bytes : bytes.first(end);
        if (end < 0 || !m_line.isEmpty())
            m_line.append(piece);
        if (end < 0)
            break;
        m_afterReturn = bytes[end] == '\r';
        if (auto event = takeLine(m_line.isEmpty() ? piece : QByteArrayView(m_line)))
            events.append(*std::move(event));
        m_line.clear();
        bytes = bytes.sliced(end + 1);
    }
    return events;
}

QList<SseEvent> SseDecoder::finish()
{
    if (!m_line.isEmpty())
        takeLine(std::exchange(m_line, {}));
    const auto last = dispatch();
    return last && !std::holds_alternative<SseMalformed>(*last) ? QList{*last} : QList<SseEvent>();
}

std::optional<SseEvent> SseDecoder::takeLine(QByteArrayView line)
{
    if (line.isEmpty())
        return dispatch();
    const qsizetype colon = line.indexOf(':');
    const QByteArrayView field = colon < 0 ? line : line.first(colon);
    QByteArrayView value = colon < 0 ? QByteArrayView("") : line.sliced(colon + 1);
    if (value.startsWith(' '))
        value = value.sliced(1);
    if (field == "event") {
        m_event = QString::fromUtf8(value);
    } else if (field == "data") {
        if (std::exchange(m_hasData, true))
            m_data.append('\n');
        m_data.append(value);
    }
    return {};
}

std::optional<SseEvent> SseDecoder::dispatch()
{
    const auto event = std::exchange(m_event, {});
    const QByteArray data = std::exchange(m_data, {});
    if (!std::exchange(m_hasData, false))
        return {};
    if (data == "[DONE]")
        return SseDone{};
    if (auto object = readObject(data))
        return SseMessage{event, *std::move(object)};
    return SseMalformed{};
}

static std::optional<Json> objectIn(const QByteArray &text)
{
    try {
        Json json = parseJson(text);
        if (json.is_object())
            return json;
    } catch (const JsonError &) {
        // the caller mends it, or does without
    }
    return {};
}

// The UTF-16 unit that an escape at this place of a JSON text stands for; 0 without one.
static ushort escapedUnit(const QByteArray &text, qsizetype at)
{
    return text.mid(at, 2) == "\\u" ? text.mid(at + 2, 4).toUShort(nullptr, 16) : 0;
}

static QByteArray withoutBrokenCharacters(const QByteArray &text)
{
    QByteArray whole = QString::fromUtf8(text).toUtf8();
    for (qsizetype at = whole.indexOf('\\'); at >= 0; at = whole.indexOf('\\', at)) {
        const ushort unit = escapedUnit(whole, at);
        const bool isPair = QChar::isHighSurrogate(unit) && QChar::isLowSurrogate(escapedUnit(whole, at + 6));
        if (QChar::isSurrogate(unit) && !isPair)
            whole.replace(at, 6, "\\ufffd");
        at += isPair ? 12 : 2;
    }
    return whole;
}

std::optional<Json> readObject(const QByteArray &text)
{
    if (auto object = objectIn(text))
        return object;
    const QByteArray mended = withoutBrokenCharacters(text);
    return mended == text ? std::nullopt : objectIn(mended);
}

QString afterSearch(const QString &before, const QString &text)
{
    const bool isParted = before.isEmpty() || before.endsWith(u'\n') || text.startsWith(u'\n');
    return isParted ? text : u"\n\n"_s + text;
}

static Json withoutOptionalNulls(const Json &schema, const Json &arguments)
{
    const Json required = schema.value("required", Json::array());
    const Json properties = schema.value("properties", Json::object());
    Json kept = Json::object();
    for (const auto &[name, value] : arguments.items()) {
        if (value.is_null() && std::find(required.begin(), required.end(), name) == required.end())
            continue;
        kept[name] = value;
        const Json property = properties.value(name, Json::object());
        const Json items = property.value("items", Json::object());
        if (!value.is_array() || property.value("type", Json()) != "array" || items.value("type", Json()) != "object")
            continue;
        for (Json &item : kept[name]) {
            if (item.is_object())
                item = withoutOptionalNulls(items, item);
        }
    }
    return kept;
}

Json withoutOptionalNulls(const QString &tool, const Json &arguments)
{
    const ChatToolDef *definition = getNativeTool(tool);
    return definition ? withoutOptionalNulls(definition->inputSchema, arguments) : arguments;
}
