#include "app/data/auth/sign_out_steps.h"
#include "app/data/chat/key_storage.h"
#include "app/data/local/stores.h"
#include "platform/async/wait_for.h"
#include "tests/support/breakable_secure_store.h"
#include "tests/support/test_auth.h"

#include <QTest>

using namespace Qt::StringLiterals;

class KeyStorageTest : public QObject
{
    Q_OBJECT
    std::shared_ptr<BreakableSecureStore> store;
    std::shared_ptr<TestAuth> auth;
    std::unique_ptr<ProviderContainer> container;
    const QByteArray dataKey = QByteArray("0123456789abcdef0123456789abcdef");

    static ByokApiKey key(AiProvider provider, const QString &text)
    {
        return std::get<ByokApiKey>(ByokApiKey::parse(provider, text));
    }
    void save(AiProvider provider, const QString &text)
    {
        waitFor(container->read(byokKeyStorageOf(provider))->write(u"anna"_s, key(provider, text)));
    }
    std::optional<QString> shown(AiProvider provider)
    {
        container->invalidate(byokKeyProviderOf(provider));
        return waitFor(container->future(byokKeyProviderOf(provider)));
    }
    std::optional<QByteArray> foundDataKey()
    {
        return waitFor(container->read(chatDataKeyStorageProvider)->read(u"anna"_s));
    }

private Q_SLOTS:
    void init()
    {
        store = std::make_shared<BreakableSecureStore>();
        auth = std::make_shared<TestAuth>(u"anna"_s);
        container = std::make_unique<ProviderContainer>(std::vector<ProviderOverride>{
            auth->override(),
            overrideWith(preferenceStoreProvider, [](Ref) { return std::make_shared<PreferenceStore>(); }),
            overrideWith(secureStoreProvider, [this](Ref) -> std::shared_ptr<SecureStore> { return store; })});
    }

    void keepsEachUsersKeys()
    {
        save(AiProvider::openai, u"sk-proj-1111"_s);
        save(AiProvider::claude, u"sk-ant-api-2222"_s);
        QCOMPARE(shown(AiProvider::openai), u"sk-…1111"_s);
        QCOMPARE(shown(AiProvider::claude), u"sk-ant-…2222"_s);
        waitFor(container->notifier(byokKeyProviderOf(AiProvider::openai)).remove());
        QVERIFY(!container->read(byokKeyProviderOf(AiProvider::openai)).value->has_value());
        QCOMPARE(store->entries, (QMap<QString, QString>{{u"ck.anna"_s, u"sk-ant-api-2222"_s}}));
        auth->signInAs(u"berta"_s);
        QCOMPARE(shown(AiProvider::claude), std::nullopt);
        auth->signInAs({});
        QCOMPARE(shown(AiProvider::claude), std::nullopt);
        waitFor(container->notifier(byokKeyProviderOf(AiProvider::claude)).remove());
        QCOMPARE(store->entries.size(), 1);
    }

    void aClaudeKeySparesTheOldDataKey_data()
    {
        QTest::addColumn<bool>("saves");
        QTest::newRow("saved") << true;
        QTest::newRow("deleted") << false;
    }
    void aClaudeKeySparesTheOldDataKey()
    {
        QFETCH(bool, saves);
        store->entries[u"ck.anna"_s] = QString::fromLatin1(dataKey.toBase64());
        QCOMPARE(shown(AiProvider::claude), std::nullopt);
        QCOMPARE(foundDataKey(), dataKey);
        if (saves)
            save(AiProvider::claude, u"sk-ant-api-2222"_s);
        else
            waitFor(container->notifier(byokKeyProviderOf(AiProvider::claude)).remove());
        QCOMPARE(foundDataKey(), dataKey);
        QCOMPARE(shown(AiProvider::claude).has_value(), saves);
        waitFor(container->read(chatDataKeyStorageProvider)->remove(u"anna"_s));
        QCOMPARE(foundDataKey(), std::nullopt);
        QCOMPARE(shown(AiProvider::claude).has_value(), saves);
    }

    void anUnsavedDataKeyIsNotReplaced()
    {
        store->entries[u"ck.anna"_s] = QString::fromLatin1(dataKey.toBase64());
        store->broken << u"dk.anna"_s;
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, save(AiProvider::claude, u"sk-ant-api-2222"_s));
        store->broken.clear();
        QCOMPARE(foundDataKey(), dataKey);
    }

    void onlyExactlyADataKeyIsOne_data()
    {
        QTest::addColumn<QString>("secret");
        QTest::newRow("short") << QString::fromLatin1(dataKey.left(31).toBase64());
        QTest::newRow("long") << QString::fromLatin1((dataKey + 'x').toBase64());
        QTest::newRow("with something else") << QString::fromLatin1(dataKey.toBase64()) + u'\n';
        QTest::newRow("key") << u"sk-ant-"_s + QString(40, u'a');
    }
    void onlyExactlyADataKeyIsOne()
    {
        QFETCH(QString, secret);
        store->entries[u"ck.anna"_s] = secret;
        QCOMPARE(foundDataKey(), std::nullopt);
    }

    void aDeletedAccountLeavesNoKey()
    {
        save(AiProvider::openai, u"sk-proj-1111"_s);
        save(AiProvider::claude, u"sk-ant-api-2222"_s);
        store->entries[u"dk.anna"_s] = QString::fromLatin1(dataKey.toBase64());
        for (const SignOutStep &step : container->read(accountDeletionStepsProvider))
            waitFor(step(u"anna"_s));
        QVERIFY(store->entries.isEmpty());
    }
};

QTEST_GUILESS_MAIN(KeyStorageTest)
#include "key_storage_test.moc"
