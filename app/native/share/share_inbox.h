#pragma once
#include "app/domain/scan/shared_text.h"
#include "platform/state/provider.h"

#include <variant>

struct SharedTextItem
{
    QString text;
    std::optional<ShareMode> mode = {};
    bool operator==(const SharedTextItem &) const = default;
};
struct SharedImageItem
{
    QByteArray bytes; // of the picture file
    bool operator==(const SharedImageItem &) const = default;
};
using SharedPayload = std::variant<SharedTextItem, SharedImageItem>;

// Takes what another program has shared with this one, if there is anything.
using ShareInbox = std::function<Task<std::optional<SharedPayload>>()>;
extern const Provider<ShareInbox> shareInboxProvider;
