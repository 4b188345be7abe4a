#include "app/data/local/stores.h"

#include "app/data/local/error_log.h"

constinit const Provider<std::shared_ptr<PreferenceStore>> preferenceStoreProvider{
    [](Ref) -> std::shared_ptr<PreferenceStore> {
        throw std::logic_error("preferenceStoreProvider is overridden in main(), once the store is loaded");
    }};

constinit const Provider<std::shared_ptr<SecureStore>> secureStoreProvider{[](Ref ref) {
    return systemSecureStore(QStringLiteral("Tamiro"), [log = ref.watch(errorLogProvider)](const QString &reason) {
        log->note(QStringLiteral("Sign-in and keys are kept for this run only: ") + reason).detach();
    });
}};

constinit const Provider<QString> localDataFolderProvider{
    [](Ref) -> QString { throw std::logic_error("localDataFolderProvider is overridden in main()"); }};
