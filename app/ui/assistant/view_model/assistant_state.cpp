#include "app/ui/assistant/view_model/assistant_state.h"

Assistant::RowKind AssistantRow::kind() const
{
    if (message->role == ChatRole::user)
        return Assistant::UserRow;
    return message->role == ChatRole::system ? Assistant::QuizWordRow : Assistant::ReplyRow;
}

QString AssistantRow::text() const { return textOf(*message); }
