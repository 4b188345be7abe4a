#include "app/domain/chat/chat_message.h"

using namespace Qt::StringLiterals;

QString textOf(const ChatMessage &row, QStringView separator)
{
    QStringList texts;
    for (const ChatContentBlock &block : row.content) {
        if (const auto *text = std::get_if<TextBlock>(&block))
            texts << text->text;
    }
    return texts.join(separator);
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

ChatRows trimHistoryToBudget(const ChatRows &history, qint64 budget,
                             const std::function<qint64(const ChatMessage &)> &estimate)
{
    qsizetype kept = history.size();
    qint64 left = std::max<qint64>(budget, 0);
    for (qsizetype i = history.size() - 1; i >= 0; --i) {
        left -= estimate(*history[i]);
        if (left < 0)
            break;
        if (i == 0 || history[i]->role == ChatRole::user)
            kept = i;
    }
    return history.mid(kept);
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
