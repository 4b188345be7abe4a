#include "app/data/chat/key_storage.h"
#include "app/data/local/key_service.h"
#include "app/data/local/stores.h"
#include "platform/async/wait_for.h"
#include "tests/support/breakable_secure_store.h"
#include "tests/support/test_auth.h"

#include <QTemporaryDir>
#include <QTest>

class KeyStorageTest : public QObject
{
    Q_OBJECT
    std::shared_ptr<BreakableSecureStore> store;
    std::shared_ptr<TestAuth> auth;
    const QTemporaryDir folder;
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
            overrideWith(localDataFolderProvider, [this](Ref) { return folder.path(); }),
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

    void findsAKeyOnceTheKeyServiceOpensLate()
    {
        save(AiProvider::openai, u"sk-proj-1111"_s);
        store->keepsOut = true;
        QCOMPARE(shown(AiProvider::openai), std::nullopt);
        store->keepsOut = false;
        container->notifier(lateOpeningsProvider).tell();
        QCOMPARE(waitFor(container->future(byokKeyProviderOf(AiProvider::openai))), u"sk-…1111"_s);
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

    void showsWhatIsSaved()
    {
        const auto &provider = byokKeyProviderOf(AiProvider::openai);
        const auto watched = container->listen(provider, [](const auto &, const auto &) {});
        waitFor(container->future(provider));
        auto &keys = container->notifier(provider);
        const ByokApiKey typed = key(AiProvider::openai, u"sk-proj-1111"_s);
        waitFor(keys.save(typed, u"anna"_s));
        QCOMPARE(container->read(provider).value, std::optional(std::optional(typed.masked())));
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, waitFor(keys.save(typed, u"berta"_s)));
        QCOMPARE(store->entries.keys(), QStringList{u"ok.anna"_s});
    }

    void whoIsKeptOutHasKeysForThisRun_data()
    {
        QTest::addColumn<AiProvider>("provider");
        QTest::addColumn<QString>("text");
        QTest::newRow("OpenAI") << AiProvider::openai << u"sk-proj-1111"_s;
        QTest::newRow("Claude") << AiProvider::claude << u"sk-ant-api-2222"_s;
    }
    void whoIsKeptOutHasKeysForThisRun()
    {
        QFETCH(AiProvider, provider);
        QFETCH(QString, text);
        store->entries[u"ck.anna"_s] = QString::fromLatin1(dataKey.toBase64());
        const auto before = store->entries;
        store->keepsOut = true;
        QVERIFY_THROWS_EXCEPTION(SecureStoreClosed, foundDataKey());
        save(provider, text);
        QVERIFY(shown(provider));
        QVERIFY_THROWS_EXCEPTION(SecureStoreClosed, foundDataKey());
        QVERIFY_THROWS_EXCEPTION(SecureStoreClosed, waitFor(container->notifier(byokKeyProviderOf(provider)).remove()));
        QCOMPARE(waitFor(container->future(byokKeyProviderOf(provider))), std::nullopt);
        QCOMPARE(store->entries, before);
    }

    void aDeletedAccountLeavesNoKey()
    {
        for (const auto &name : {u"ok.anna"_s, u"ck.anna"_s, u"dk.anna"_s, u"ok.berta"_s})
            store->entries[name] = QString::fromLatin1(dataKey.toBase64());
        store->broken = {u"dk.anna"_s};
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, waitFor(forgetKeysOf(u"anna"_s, store)));
        QCOMPARE(store->entries.keys(), (QStringList{u"dk.anna"_s, u"ok.berta"_s}));
        store->broken.clear();
        waitFor(forgetKeysOf(u"anna"_s, store)); // the next start
        QCOMPARE(store->entries.keys(), QStringList{u"ok.berta"_s});
    }
};

QTEST_GUILESS_MAIN(KeyStorageTest)
#include "key_storage_test.moc"
