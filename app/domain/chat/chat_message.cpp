#include "app/domain/chat/chat_message.h"

QString textOf(const ChatMessage &row, QStringView separator)
{
    QStringList texts;
    for (const ChatContentBlock &block : row.content) {
        if (const auto *text = std::get_if<TextBlock>(&block))
            texts << text->text;
    }
    return texts.join(separator);
}

qsizetype lastQuestionIn(const ChatRows &rows)
{
    qsizetype place = rows.size() - 1;
    while (place >= 0 && rows[place]->role != ChatRole::user)
        --place;
    return place;
}

ChatRow quizWordMarker(const DateTime &createdAt, const QString &id, const QString &sessionId, const QString &term)
{
    return chatRow({.id = id,
                    .sessionId = sessionId,
                    .role = ChatRole::system,
                    .content = {TextBlock{term}},
                    .createdAt = createdAt});
}

std::optional<QString> quizWordMarkerTerm(const ChatMessage &row)
{
    if (row.role != ChatRole::system)
        return {};
    return textOf(row);
}

ChatRows appendQuizWordMarker(ChatRows rows, ChatRow marker)
{
    if (!rows.isEmpty() && rows.last()->role == ChatRole::system)
        rows.removeLast();
    rows.append(std::move(marker));
    return rows;
}

ChatRows withoutOldToolRows(const ChatRows &rows)
{
    QList<qsizetype> questions;
    for (qsizetype i = 0; i < rows.size(); ++i) {
        if (rows[i]->role == ChatRole::user)
            questions.append(i);
    }
    if (questions.size() < 2)
        return rows;
    const qsizetype lastTwoTurns = questions[questions.size() - 2];
    ChatRows kept;
    for (qsizetype i = 0; i < rows.size(); ++i) {
        const bool isOld = i >= questions.first() && i < lastTwoTurns;
        if (!isOld || rows[i]->role != ChatRole::tool)
            kept.append(rows[i]);
    }
    return kept;
}

static qint64 sizeOf(const ChatRows &rows, const RowEstimate &estimate)
{
    qint64 size = 0;
    for (const ChatRow &row : rows)
        size += estimate(*row);
    return size;
}

static ChatRows withoutToolRows(ChatRows rows)
{
    rows.removeIf([](const ChatRow &row) { return row->role == ChatRole::tool; });
    return rows;
}

static ChatRows withoutOldestToolRows(ChatRows turn, qint64 room, const RowEstimate &estimate)
{
    qint64 surplus = sizeOf(turn, estimate) - room;
    turn.removeIf([&](const ChatRow &row) {
        const bool goes = surplus > 0 && row->role == ChatRole::tool;
        surplus -= goes ? estimate(*row) : 0;
        return goes;
    });
    return turn;
}

static ChatRows withoutOldestTurns(const ChatRows &rows, qint64 surplus, const RowEstimate &estimate)
{
    qsizetype first = 0;
    while (first < rows.size() && (surplus > 0 || (first > 0 && rows[first]->role != ChatRole::user)))
        surplus -= estimate(*rows[first++]);
    return rows.mid(first);
}

ChatRows trimHistoryToBudget(const ChatRows &history, qint64 budget, const RowEstimate &estimate, qint64 step)
{
    const qsizetype lastTurn = std::max<qsizetype>(lastQuestionIn(history), 0);
    const ChatRows earlier = history.first(lastTurn);
    const ChatRows last = history.mid(lastTurn);
    const qint64 saidLast = sizeOf(withoutToolRows(last), estimate);
    if (saidLast > budget)
        return {};
    const qint64 surplus = std::max<qint64>(sizeOf(earlier, estimate) + saidLast - budget, 0);
    const ChatRows kept = withoutOldestTurns(earlier, (surplus + step - 1) / step * step, estimate);
    const qint64 room = std::max(budget - sizeOf(kept, estimate), saidLast + budget / 2);
    return kept + withoutOldestToolRows(last, room, estimate);
}

bool isVisibleAssistantMessage(const ChatMessage &row)
{
    return row.role != ChatRole::assistant || row.status != ChatMessageStatus::complete ||
           !textOf(row).trimmed().isEmpty();
}

bool isGenericAssistantFailure(QStringView text)
{
    static const QStringList sentences{
        u"AI가 응답을 완성하지 못했어요. 다시 시도해주세요."_s,
        u"The AI couldn't complete the response. Please try again."_s,
        u"AIが応答を完了できませんでした。もう一度お試しください。"_s,
    };
    QStringView sentence = text.trimmed();
    if (sentence.startsWith(u"_(") && sentence.endsWith(u")_") && sentence.size() >= 4)
        sentence = sentence.sliced(2, sentence.size() - 4);
    return sentences.contains(sentence);
}
