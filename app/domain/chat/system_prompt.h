#pragma once
#include "app/domain/chat/chat_engine.h"

// The rules that a model gets with every request. `language` is that of the replies: "ko", "ja" or "en"; `tools` are
// those that the request offers, none for a search of the web.
QString baseSystemPrompt(const QString &language, const QList<ChatToolDef> &tools, bool detailed, const DateTime &now,
                         bool webSearch);
