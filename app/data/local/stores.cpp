#include "app/data/local/stores.h"

#include "app/data/local/error_log.h"
#include "app/data/local/key_service.h"

constinit const Provider<std::shared_ptr<PreferenceStore>> preferenceStoreProvider{
    [](Ref) -> std::shared_ptr<PreferenceStore> {
        throw std::logic_error("preferenceStoreProvider is overridden in main(), once the store is loaded");
    }};

constinit const Provider<std::shared_ptr<SecureStore>> secureStoreProvider{[](Ref ref) {
    const QPointer container(&ref.container());
    const auto tell = [container, log = ref.watch(errorLogProvider)](const QString &reason) {
        log->note(u"Sign-in and keys are kept for this run only: "_s + reason).detach();
        if (container)
            container->notifier(secretsNotKeptProvider).tell();
    };
    const auto openedLate = [container] {
        if (container)
            container->notifier(lateOpeningsProvider).tell();
    };
    return systemSecureStore(u"Tamiro"_s, tell, openedLate);
}};

constinit const Provider<QString> localDataFolderProvider{
    [](Ref) -> QString { throw std::logic_error("localDataFolderProvider is overridden in main()"); }};
