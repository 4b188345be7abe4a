#pragma once
#include "app/domain/chat/chat_session.h"

class PreferenceStore;

// Where earlier versions kept conversations: sealed with a key of the user's, in the preferences that all users share.
// It is read once, when its conversations are taken over. Without the key it seems empty and takes nothing, but can
// still be cleared.
class PrefsChatSessionStore : public ChatSessionStore
{
public:
    PrefsChatSessionStore(std::shared_ptr<PreferenceStore> preferences, std::optional<QByteArray> dataKey);

    Task<ChatRows> load(QString sessionKey) override;
    Task<> save(QString sessionKey, ChatRows rows) override;
    Task<> ensureSession(QString sessionKey, ChatScopeKind scope, QString title,
                         std::optional<QString> entityId = {}) override;
    Task<bool> hasSession(QString sessionKey) override;
    Task<QList<ChatSessionMeta>> sessionIndex() override;
    Task<> renameSession(QString sessionKey, QString title) override;
    Task<bool> reserveAutomaticTitle(QString sessionKey) override;
    Task<bool> completeAutomaticTitle(QString sessionKey, QString title) override;
    Task<> clear() override;
    Task<> discardLegacyIfPresent() override;

    bool hasStoredSessions() const;

private:
    QList<ChatSessionMeta> readIndex();
    Task<> writeIndex(QList<ChatSessionMeta> sessions);
    Task<bool> change(QString sessionKey, std::function<bool(ChatSessionMeta &)> change);

    const std::shared_ptr<PreferenceStore> m_preferences;
    const std::optional<QByteArray> m_dataKey;
    QString m_indexText; // as last read
    QList<ChatSessionMeta> m_index;
    QHash<QString, std::pair<ChatRow, QString>> m_sealed; // the rows last saved, by identifier
};
