#include "app/data/chat/key_storage.h"
#include "app/ui/assistant/view_model/assistant_view_model.h"
#include "tests/support/dev_server.h"
#include "tests/support/recorded_stream.h"
#include "tests/support/synced_device.h"

#include <QTemporaryDir>
#include <QTest>

using namespace Qt::StringLiterals;

// Whole turns with the real engines, against a server that refuses requests as the providers do.
class PlayedProvidersTest : public QObject
{
    Q_OBJECT

    static void setUp(ProviderContainer &program, AiProvider provider)
    {
        auto &settings = program.notifier(aiChatSettingsProvider);
        const QString userId = program.read(currentUserIdProvider);
        waitFor(settings.enableAi());
        waitFor(settings.setProvider(provider));
        waitFor(settings.acceptModelConsent(defaultModel(provider), userId));
        const QString typed = provider == AiProvider::claude ? u"sk-ant-played"_s : u"sk-played"_s;
        const auto key = ByokApiKey::parse(provider, typed);
        waitFor(program.notifier(byokKeyProviderOf(provider)).save(std::get<ByokApiKey>(key), userId));
    }

    static SyncedDevice deviceOf(const DevServer &server, const QString &folder)
    {
        qputenv("TAMIRO_LOCAL_URL", server.url().toUtf8());
        return SyncedDevice(folder);
    }
    struct Room
    {
        explicit Room(AiProvider provider)
        {
            setUp(device.container, provider);
            waitFor(device.container.future(assistantViewModelProvider));
        }
        DevServer server;
        const QTemporaryDir folder;
        SyncedDevice device = deviceOf(server, folder.path());
    };

    // What the model reads, piece by piece.
    static QByteArrayList readIn(const Json &body)
    {
        const bool isClaudes = body.contains("messages");
        QByteArrayList pieces{jsonText(body.at(isClaudes ? "system" : "instructions")), jsonText(body.at("tools"))};
        for (const Json &message : body.at(isClaudes ? "messages" : "input")) {
            const Json content = message.value("content", Json());
            for (const Json &part : content.is_array() ? content : Json::array({message}))
                pieces << jsonText(part);
        }
        return pieces;
    }

private Q_SLOTS:
    void answersAndChangesWords_data()
    {
        QTest::addColumn<AiProvider>("provider");
        QTest::newRow("OpenAI") << AiProvider::openai;
        QTest::newRow("Claude") << AiProvider::claude;
    }
    void answersAndChangesWords()
    {
        QFETCH(const AiProvider, provider);
        Room room(provider);
        DevServer &server = room.server;
        ProviderContainer &program = room.device.container;
        auto &assistant = program.notifier(assistantViewModelProvider);
        const auto state = [&program] { return *program.read(assistantViewModelProvider).value; };
        const auto reply = [&state] { return state().visible.last(); };

        waitFor(assistant.sendMessage(u"「望遠鏡」「蜥蜴」를 추가해 주세요"_s));
        QCOMPARE(reply().text(), u"추가할 단어를 준비했어요. 아래에서 확인해 주세요."_s);
        QCOMPARE(state().actionCount(), 2);
        assistant.selectAction(1, false);
        waitFor(assistant.confirmActions().task());
        QVERIFY2(reply().text().startsWith(u"완료 1 · 실패 0 · 미실행 1\n✓ 望遠鏡"), qPrintable(reply().text()));
        const QByteArray words = server.signedIn("learner@tamiro.test").get("/v1/words?limit=500").body;
        QVERIFY(words.contains("望遠鏡") && !words.contains("蜥蜴"));

        waitFor(assistant.sendMessage(u"「京都」 사진을 검색해 주세요"_s)); // the model asks for the search itself
        QCOMPARE(reply().status(), Assistant::Complete);
        QCOMPARE(reply().message->webSources.size(), 1);
        waitFor(assistant.sendMessage(u"뉴스"_s, {}, true));
        QCOMPARE(reply().status(), Assistant::Complete);
        QTRY_VERIFY(waitFor(room.device.chats()->sessionIndex()).first().title.contains(u"望遠鏡"));

        server.hold(provider == AiProvider::claude ? DevServer::claude : DevServer::openAi);
        const auto asked = assistant.sendMessage(u"「猫」는요?"_s);
        QTRY_COMPARE(server.waitingCallers(), 1);
        assistant.cancel();
        waitFor(asked);
        QCOMPARE(reply().status(), Assistant::Cancelled);
        server.release();
        waitFor(assistant.resend(reply().id()).task());
        QCOMPARE(reply().status(), Assistant::Complete);
        QVERIFY(reply().text().contains(u"猫"));
    }

    // Up to the last one, which may not call tools any more, and also after a first attempt that has failed.
    void everyRequestOfATurnOnlyAddsToTheOneBefore_data() { answersAndChangesWords_data(); }
    void everyRequestOfATurnOnlyAddsToTheOneBefore()
    {
        QFETCH(const AiProvider, provider);
        Room room(provider);
        DevServer &server = room.server;
        ProviderContainer &program = room.device.container;
        auto &assistant = program.notifier(assistantViewModelProvider);
        const auto reply = [&program] { return program.read(assistantViewModelProvider).value->visible.last(); };
        waitFor(assistant.sendMessage(u"「猫」 예문을 보여 주세요"_s));
        QCOMPARE(reply().status(), Assistant::Complete);

        const char *path = provider == AiProvider::claude ? DevServer::claude : DevServer::openAi;
        auto callsTools = [&, round = 0]() mutable {
            QByteArray body = RecordedStream::load(provider, u"two_calls.sse"_s).body;
            const QByteArray id = provider == AiProvider::claude ? ":\"toolu_" : ":\"call_";
            server.reply({.path = path, .body = body.replace(id, id + QByteArray::number(++round) + '_')});
        };
        callsTools();
        server.reply({.path = path, .status = 400, .contentType = "application/json", .body = "{}"});
        waitFor(assistant.sendMessage(u"단어장을 모두 살펴봐 주세요"_s));
        QCOMPARE(reply().status(), Assistant::Failed);
        const size_t earlier = server.received(path).size();
        constexpr size_t rounds = 31;
        for (size_t i = 0; i < rounds; ++i)
            callsTools();
        server.reply({.path = path, .body = RecordedStream::load(provider, u"text.sse"_s).body});
        waitFor(assistant.resend(reply().id()).task());
        QCOMPARE(reply().status(), Assistant::Complete);

        const std::vector<Json> requests = server.received(path);
        QVERIFY(requests.size() > earlier + rounds);
        QByteArrayList before;
        for (size_t i = earlier; i <= earlier + rounds; ++i) {
            const QByteArrayList after = readIn(requests[i].at("body"));
            QVERIFY(after.size() > before.size());
            QCOMPARE(after.first(before.size()), before);
            before = after;
        }
        QVERIFY(before.last().contains("You cannot call tools any more"));
    }

    // What was said last is backed up before it is cleared here.
    void signsOutWithItsLastWords_data()
    {
        QTest::addColumn<QString>("question");
        QTest::addColumn<bool>("isHeld");
        QTest::newRow("during a reply") << u"「犬」는요?"_s << true;
        QTest::newRow("before a confirmation") << u"「望遠鏡」「蜥蜴」를 추가해 주세요"_s << false;
    }
    void signsOutWithItsLastWords()
    {
        QFETCH(const QString, question);
        QFETCH(const bool, isHeld);
        DevServer server;
        qputenv("TAMIRO_LOCAL_URL", server.url().toUtf8());
        const QTemporaryDir folder, otherFolder;
        SyncedDevice device(folder.path());
        ProviderContainer &program = device.container;
        setUp(program, AiProvider::openai);
        waitFor(program.notifier(aiChatSettingsProvider).setAutoSync(true, true));
        const auto sync = program.listen(aiChatSyncProvider, [](const auto &, const auto &) {});
        waitFor(program.future(assistantViewModelProvider));
        server.forget();
        if (isHeld)
            server.hold(DevServer::openAi);
        const auto asked = program.notifier(assistantViewModelProvider).sendMessage(question);
        if (isHeld)
            QTRY_COMPARE(server.received(DevServer::openAi).size(), 1u);
        else
            waitFor(asked);
        waitFor(program.notifier(authControllerProvider).signOut());
        server.release();

        SyncedDevice other(otherFolder.path());
        waitFor(other.archive()->acceptScope());
        other.synchronize();
        const ChatRows rows = waitFor(other.chats()->load(u"general"_s));
        QVERIFY(!rows.isEmpty());
        QCOMPARE(textOf(*rows.first()), question);
    }
};

QTEST_GUILESS_MAIN(PlayedProvidersTest)
#include "played_providers_test.moc"
