#include "app/data/chat/ai_chat_settings.h"
#include "app/data/chat/ai_preferences.h"
#include "app/data/local/stores.h"
#include "platform/async/ended.h"
#include "platform/async/wait_for.h"
#include "tests/support/test_auth.h"
#include "tests/support/test_clock.h"

#include <QTemporaryDir>
#include <QTest>

class AiSettingsTest : public QObject
{
    Q_OBJECT
    std::shared_ptr<PreferenceStore> store;
    std::shared_ptr<TestAuth> auth;
    std::unique_ptr<ProviderContainer> container;
    TestClock clock;

    AiChatSettings settings() { return container->read(aiChatSettingsProvider); }
    AiChatSettingsNotifier &notifier() { return container->notifier(aiChatSettingsProvider); }
    void start(const std::shared_ptr<PreferenceStore> &preferences)
    {
        store = preferences;
        auth = std::make_shared<TestAuth>(u"anna"_s);
        container = std::make_unique<ProviderContainer>(std::vector<ProviderOverride>{
            auth->override(), clock.override(), overrideWith(preferenceStoreProvider, [this](Ref) { return store; })});
    }

private Q_SLOTS:
    void init() { start(std::make_shared<PreferenceStore>()); }

    void readsWhatIsStored_data()
    {
        QTest::addColumn<QString>("key");
        QTest::addColumn<QVariant>("value");
        QTest::addColumn<bool>("counts");
        QTest::newRow("use") << u"ai_use_consent_v3:anna"_s << QVariant(1) << true;
        QTest::newRow("earlier use") << u"ai_use_consent_v3:anna"_s << QVariant(2) << false;
        QTest::newRow("use by another") << u"ai_use_consent_v3:berta"_s << QVariant(1) << false;
        const QString openAi = u"ai_openai_consent_v1:anna"_s;
        QTest::newRow("consent") << openAi << QVariant(uR"({"version":3})"_s) << true;
        QTest::newRow("earlier consent") << openAi << QVariant(uR"({"version":1})"_s) << false;
        QTest::newRow("version as text") << openAi << QVariant(uR"({"version":"3"})"_s) << false;
        QTest::newRow("no whole version") << openAi << QVariant(uR"({"version":3.0})"_s) << false;
        QTest::newRow("broken") << openAi << QVariant(uR"({"version":3)"_s) << false;
        QTest::newRow("nothing") << openAi << QVariant(u""_s) << false;
        QTest::newRow("no object") << openAi << QVariant(u"[3]"_s) << false;
        const QString opus = u"ai_chat_model_consent_v1:claude-opus-5-5:anna"_s;
        QTest::newRow("model") << opus << QVariant(uR"({"version":1,"model":"claude-opus-5-5"})"_s) << true;
        QTest::newRow("other model") << opus << QVariant(uR"({"version":1,"model":"claude-sonnet-5-5"})"_s) << false;
        QTest::newRow("no model") << opus << QVariant(uR"({"version":1})"_s) << false;
        QTest::newRow("own model") << u"ai_chat_model_v1:openai:anna"_s << QVariant(u"gpt-6.2-sol"_s) << true;
        QTest::newRow("foreign model") << u"ai_chat_model_v1:openai:anna"_s << QVariant(u"claude-opus-5-5"_s) << false;
        QTest::newRow("provider") << u"ai_provider_v1:anna"_s << QVariant(u"claude"_s) << true;
    }
    void readsWhatIsStored()
    {
        QFETCH(QString, key);
        QFETCH(QVariant, value);
        if (value.typeId() == QMetaType::Int)
            waitFor(store->write(key, value.toLongLong()));
        else
            waitFor(store->write(key, value.toString()));
        QTEST(settings() != AiChatSettings(), "counts");
    }

    void consentsBelongToModels()
    {
        const AiChatSettings haiku{.claudeConsented = true, .claudeModel = AiModel::claudeHaiku};
        QVERIFY(haiku.consentedTo(AiProvider::claude));
        QVERIFY(!haiku.providerConsented()); // OpenAI is selected
        const AiChatSettings opus{.claudeOpusConsented = true};
        QVERIFY(!opus.consentedTo(AiProvider::claude));
        QVERIFY(opus.consentedToAnyModelOf(AiProvider::claude));
        QVERIFY(!opus.consentedToAnyModelOf(AiProvider::openai));
    }

    void storesEachChoice()
    {
        clock.pass(1500);
        waitFor(notifier().setProvider(AiProvider::claude));
        waitFor(notifier().acceptModelConsent(AiModel::claudeSonnet, u"anna"_s));
        waitFor(notifier().setModel(AiModel::openaiLuna));
        waitFor(notifier().acceptModelConsent(AiModel::openaiLuna, u"anna"_s));
        const AiChatSettings chosen{.openAiConsented = true,
                                    .provider = AiProvider::claude,
                                    .openAiModel = AiModel::openaiLuna,
                                    .claudeSonnetConsented = true};
        QCOMPARE(settings(), chosen);
        QCOMPARE(store->read<QString>(u"ai_openai_consent_v1:anna"_s),
                 uR"({"version":3,"acceptedAt":"1970-01-01T00:00:01.500Z"})"_s);
        QCOMPARE(store->read<QString>(u"ai_chat_model_consent_v1:claude-sonnet-5-5:anna"_s),
                 uR"({"version":1,"acceptedAt":"1970-01-01T00:00:01.500Z","model":"claude-sonnet-5-5"})"_s);
        auth->signInAs(u"berta"_s);
        QCOMPARE(settings(), AiChatSettings());
        auth->signInAs(u"anna"_s);
        QCOMPARE(settings(), chosen);
    }

    void refusesWhatIsNoLongerMeant()
    {
        const auto accept = [&](AiModel model, const QString &user) {
            waitFor(notifier().acceptModelConsent(model, user));
        };
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, accept(AiModel::openaiTerra, u"berta"_s));
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, accept(AiModel::openaiSol, u"anna"_s));
        auth->signInAs({});
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, accept(AiModel::openaiTerra, u""_s));
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, waitFor(notifier().setProvider(AiProvider::claude)));
        QVERIFY(store->keys().isEmpty());
    }

    void recordsNoConsentForAModelJustReplaced()
    {
        const auto choosing = notifier().setModel(AiModel::openaiSol);
        const auto accepting = notifier().acceptModelConsent(AiModel::openaiTerra, u"anna"_s);
        waitFor(ended(choosing, accepting));
        QVERIFY(!accepting.failure());
        QCOMPARE(settings(), AiChatSettings{.openAiModel = AiModel::openaiSol});
        QCOMPARE(store->keys(), QStringList{u"ai_chat_model_v1:openai:anna"_s});
    }

    void changesNothingOfTheNextUser()
    {
        const auto choosing = notifier().setModel(AiModel::openaiSol);
        const auto second = notifier().setModel(AiModel::claudeOpus);
        auth->signInAs(u"berta"_s);
        waitFor(ended(choosing, second));
        QCOMPARE(settings(), AiChatSettings());
        QCOMPARE(store->keys(), QStringList{u"ai_chat_model_v1:openai:anna"_s});
    }

    void aFailedWriteChangesNothing()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath(u"file"_s);
        QFile(file).open(QIODevice::WriteOnly);
        start(std::make_shared<PreferenceStore>(file + u"/below"_s)); // cannot be written
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, waitFor(notifier().setModel(AiModel::openaiSol)));
        QVERIFY_THROWS_EXCEPTION(std::runtime_error,
                                 waitFor(container->notifier(aiPreferencesProvider).setFurigana(false)));
        QVERIFY(container->read(aiPreferencesProvider).furigana);
        QCOMPARE(settings(), AiChatSettings());
    }

    void preferencesBelongToTheMachine()
    {
        const auto preferences = [&] { return container->read(aiPreferencesProvider); };
        auto &controller = container->notifier(aiPreferencesProvider);
        QCOMPARE(preferences(), (AiPreferences{{}, AiResponseStyle::concise, true}));
        QCOMPARE(preferences().replyLanguage(AppLanguage::en), AiResponseLanguage::en);
        QCOMPARE(preferences().replyLanguage(AppLanguage::ko), AiResponseLanguage::ko);
        waitFor(controller.setLanguage(AiResponseLanguage::ja));
        waitFor(controller.setStyle(AiResponseStyle::detailed));
        waitFor(controller.setFurigana(false));
        auth->signInAs(u"berta"_s);
        container->invalidate(aiPreferencesProvider);
        QCOMPARE(preferences(), (AiPreferences{AiResponseLanguage::ja, AiResponseStyle::detailed, false}));
        QCOMPARE(preferences().replyLanguage(AppLanguage::ko), AiResponseLanguage::ja);
        waitFor(controller.setLanguage({}));
        QVERIFY(!store->contains(u"ai_response_language"_s));
        QCOMPARE(preferences().language, std::nullopt);
    }
};

QTEST_MAIN(AiSettingsTest)
#include "ai_settings_test.moc"
