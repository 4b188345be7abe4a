#pragma once
#include "app/domain/chat/ai_provider.h"

#include <QDebug>

#include <variant>

// Why a typed key can't be one.
enum class ApiKeyFormatIssue { empty, whitespace, notAKey, adminKey, tooLong };

// The beginnings by which a provider's keys are known.
struct ApiKeyPrefixes
{
    QString secret;
    QString admin; // of keys that manage the user's account there; too much to hand over
};
ApiKeyPrefixes apiKeyPrefixes(AiProvider provider);

// The learner's own key at a provider. Its text is only for the key service and for requests to that provider:
// everything else gets `masked()`.
class ByokApiKey
{
public:
    // Says nothing about whether the provider knows the key.
    static std::variant<ByokApiKey, ApiKeyFormatIssue> parse(AiProvider provider, const QString &typed);

    AiProvider provider() const { return m_provider; }
    const QString &value() const { return m_value; }
    QString masked() const; // "sk-…ab12"
    bool operator==(const ByokApiKey &) const = default;

private:
    ByokApiKey(AiProvider provider, QString value) : m_provider(provider), m_value(std::move(value)) {}
    AiProvider m_provider;
    QString m_value;
};
inline QDebug operator<<(QDebug out, const ByokApiKey &key) { return out << key.masked(); }
