#pragma once
#include "app/data/chat/ai_chat_settings.h"
#include "app/data/chat/ai_feedback.h"
#include "app/data/chat/local_chat_session_store.h"
#include "app/ui/assistant/bubble/reply_evidence.h"
#include "platform/state/provider_watcher.h"

// The bytes of an attachment, by its `key`; finished without a value, they are gone.
class AttachmentBytes : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AttachmentBytes() : ProviderWatcher(watching(chatAttachmentBytesProvider)) {}
};

class ReplyRatings : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ReplyRatings() : ProviderWatcher(watching(aiFeedbackProvider)) {}
};

class ChosenProvider : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ChosenProvider() : ProviderWatcher(watching(aiChatSettingsProvider)) {}
};

class EntryExamples : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    EntryExamples() : ProviderWatcher(watching(entryExamplesProvider)) {}
};

class CommonsSearch : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    CommonsSearch() : ProviderWatcher(watching(commonsSearchProvider)) {}
};

class CommonsPicture : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    CommonsPicture() : ProviderWatcher(watching(commonsPictureProvider)) {}
};
