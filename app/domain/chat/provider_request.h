#pragma once
#include "app/domain/chat/chat_engine.h"

// What the requests to all providers have in common.

// The newest row of the user, which a turn answers: all its requests are anchored to it.
std::optional<QString> currentUserMessageId(const ChatRows &rows);

// The provider's own search, with which a request offers no other tools.
inline bool isWebOnly(const ChatTurnRequest &request) { return request.webSearch && request.toolsAllowed; }
const QString &webSearchInstruction();

// What a request tells of the conversation: its question with what the turn has brought so far, behind as much of the
// earlier turns as there is room for. Nothing that the turn adds changes what stands before the question.
struct ToldRows
{
    ChatRows rows;
    qsizetype question; // its place
    ToldRows untilQuestion() const { return {rows.first(question + 1), question}; }
};
ToldRows rowsToTell(const ChatTurnRequest &request, qint64 fixedTokens, const RowEstimate &estimate);

// What a model is told before the conversation, but for what the learner has on the screen.
QString systemTextOf(const ChatTurnRequest &request);
// Empty for a reply that has failed or isn't finished.
QString textOfReply(const ChatMessage &row);

// What a model is told that a call of it has brought.
struct ToolAnswer
{
    Json content;
    bool isError = false;
};
ToolAnswer answerTo(const ToolResultBlock &call);

// The calls since the newest row of the user. A request that goes on with the turn takes the answers to those that the
// model's replies hold; what isn't here was never run.
class CallsOfTurn
{
public:
    explicit CallsOfTurn(const ChatRows &rows);
    ToolAnswer takeAnswer(const QString &callId);

private:
    QList<ToolResultBlock> m_calls;
};

// The one estimate of how many tokens a text costs, for every provider.
qint64 estimateTokens(QStringView text);
