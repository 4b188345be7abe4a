#include "app/data/local/remembered_email_store.h"

#include "app/data/local/stores.h"

static const QString key = u"pellmora_remembered_email"_s;

RememberedEmailStore::RememberedEmailStore(std::shared_ptr<PreferenceStore> preferences)
    : m_preferences(std::move(preferences))
{}

std::optional<QString> RememberedEmailStore::email() const { return m_preferences->read<QString>(key); }
Task<> RememberedEmailStore::save(const QString &email) { return m_preferences->write(key, email); }
Task<> RememberedEmailStore::clear() { return m_preferences->remove(key); }

constinit const Provider<std::shared_ptr<RememberedEmailStore>> rememberedEmailProvider{
    [](Ref ref) { return std::make_shared<RememberedEmailStore>(ref.watch(preferenceStoreProvider)); }};
