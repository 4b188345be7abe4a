#include "app/config/env.h"
#include "app/data/auth/sign_out_steps.h"
#include "app/data/local/stores.h"
#include "tests/support/game_profiles.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>

class DeletedAccountTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void takesItsCaptureProfilesAlong()
    {
        const QTemporaryDir folder;
        const auto preferences = std::make_shared<PreferenceStore>();
        ProviderContainer container({
            overrideWith(preferenceStoreProvider, [&](Ref) { return preferences; }),
            overrideWith(secureStoreProvider, [](Ref) { return std::make_shared<MemorySecureStore>(); }),
            overrideWith(localDataFolderProvider, [&](Ref) { return folder.path(); }),
        });
        const QString berta = u"game_ocr_profile_v1:%1:berta"_s.arg(Env::flavorName());
        for (const QString &user : {u"anna"_s, u"berta"_s}) {
            storeProfile(folder.path(), Env::flavorName(), user, captureProfile(u"p1"_s, u"Birch"_s), {u"はい"_s});
            waitFor(preferences->write(selectedGameProfileKey(Env::flavorName(), user), u"p1"_s));
        }
        for (const SignOutStep &forget : container.read(accountDeletionStepsProvider))
            waitFor(forget(u"anna"_s));
        QCOMPARE(preferences->keys(), QStringList{berta});
        QCOMPARE(QDir(folder.filePath(u"game-ocr/"_s + Env::flavorName())).entryList(QDir::Dirs | QDir::NoDotAndDotDot),
                 QStringList{u"YmVydGE="_s});
    }
};

QTEST_GUILESS_MAIN(DeletedAccountTest)
#include "deleted_account_test.moc"
