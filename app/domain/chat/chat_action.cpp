#include "app/domain/chat/chat_action.h"

QString PreparedChatAction::displayed(QStringView name) const
{
    for (const auto &[shown, text] : display) {
        if (shown == name)
            return text;
    }
    return {};
}
