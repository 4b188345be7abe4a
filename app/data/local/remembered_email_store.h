#pragma once
#include "platform/state/provider.h"

class PreferenceStore;

// The e-mail address that the sign-in screen fills in, when the user asked for it. It stays after signing out.
class RememberedEmailStore
{
public:
    explicit RememberedEmailStore(std::shared_ptr<PreferenceStore> preferences);

    std::optional<QString> email() const;
    Task<> save(const QString &email);
    Task<> clear();

private:
    const std::shared_ptr<PreferenceStore> m_preferences;
};

extern const Provider<std::shared_ptr<RememberedEmailStore>> rememberedEmailProvider;
