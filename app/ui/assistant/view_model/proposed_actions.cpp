#include "app/ui/assistant/view_model/proposed_actions.h"

#include "app/data/chat/chat_repository.h"
#include "app/domain/chat/chat_tools.h"
#include "app/ui/assistant/view_model/assistant_turn_rows.h"
#include "platform/async/ended.h"

static constexpr int mostActions = 100;

static Json refusal(const QString &reason) { return {{"error", reason.toStdString()}}; }

// A {"ref": …} for an action that was added, or an {"error": …}.
static Task<Json> propose(std::shared_ptr<ChatRepository> chat, QString tool, Json arguments,
                          std::shared_ptr<QList<PreparedChatAction>> actions)
{
    if (actions->size() >= mostActions)
        co_return refusal(u"Not queued: at most 100 changes per turn. Tell the user which items are left and offer to "
                          "propose them in the next message."_s);
    const auto prepared = chat->prepareAction(tool, arguments, *actions);
    co_await ended(prepared);
    if (prepared.failure())
        co_return refusal(writeRejectionReason(prepared.failure()));
    actions->append(prepared.result());
    co_return Json{{"ref", '@' + std::to_string(actions->size() - 1)}};
}

Task<ProposedActions> proposeActions(std::shared_ptr<ChatRepository> chat, InferToolCall call,
                                     QList<PreparedChatAction> earlier)
{
    ToolResultBlock told{.toolName = call.name, .toolCallId = call.id, .args = call.input};
    std::optional<QList<Json>> items;
    try {
        items = nativeBatchItems(call.name, call.input);
    } catch (const std::exception &) {
        told.error = writeRejectionReason(std::current_exception());
        co_return ProposedActions{told, earlier};
    }
    const auto actions = std::make_shared<QList<PreparedChatAction>>(earlier);
    if (items) {
        QList<Json> results;
        for (const Json &item : std::as_const(*items))
            results << co_await propose(chat, call.name, item, actions);
        told.result = batchProposalPayload(results);
    } else {
        const Json result = co_await propose(chat, call.name, call.input, actions);
        if (result.contains("error"))
            told.error = QString::fromStdString(result["error"].get<std::string>());
        else
            told.result = proposalPayload(earlier.size());
    }
    told.proposed = actions->size() > earlier.size();
    co_return ProposedActions{told, *actions};
}

QSet<int> withSelection(const QList<PreparedChatAction> &actions, QSet<int> selected, int index, bool isSelected)
{
    if (!isSelected) {
        selected.remove(index);
        for (int i = 0; i < actions.size(); ++i) { // what an action depends on stands before it
            if (!selected.contains(actions[i].dependsOn))
                selected.remove(i);
        }
        return selected;
    }
    selected.insert(index);
    for (int i = index; i >= 0; --i) {
        if (selected.contains(i))
            selected.unite(actions[i].dependsOn);
    }
    return selected;
}
