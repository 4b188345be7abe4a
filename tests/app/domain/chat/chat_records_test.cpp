#include "tests/support/chat_stores.h"

#include <QRandomGenerator>
#include <QTest>

static Json json(const char *text) { return parseJson(text); }

static Json session(const Json &messages, const QString &title = u"일반"_s, const QString &updatedAt = u"2025-01-02"_s)
{
    Json session = json(R"({"sessionKey": "general", "title": null, "titleOrigin": "initial", "scope": "general",
                            "scopeEntityId": null, "updatedAt": null, "responseLanguage": "ko"})");
    writeJson(session["title"], title);
    writeJson(session["updatedAt"], updatedAt);
    session["messages"] = messages;
    return session;
}

static QByteArray withKey(int length) { return "{\"sessionKey\": \"" + QByteArray(length, 'k') + "\"}"; }

static DictionaryEvidence evidence(const QString &id, int examples)
{
    DictionaryEvidence evidence{.dictionaryEntryId = id, .term = u"鯨"_s, .reading = u"くじら"_s, .meaning = u"고래"_s};
    for (int i = 0; i < examples; ++i) {
        WordExampleResponse example;
        example.dictionaryEntryId = id;
        example.id = QString::number(i);
        example.sentenceJa = u"鯨を見た。"_s;
        evidence.examples << example;
    }
    return evidence;
}

class ChatRecordsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void recordsComeBackAsTheyWere()
    {
        ChatMessage row = *answer(u"a"_s, 5, u"🐋 \"鯨\"\n"_s, ChatMessageStatus::streaming);
        row.content << ImageBlock{u"i"_s, u"image/png"_s}
                    << FileBlock{.id = u"f"_s, .name = u"x.pdf"_s, .mimeType = u"application/pdf"_s, .sizeBytes = 7}
                    << ToolResultBlock{.toolName = u"list"_s,
                                       .toolCallId = u"1"_s,
                                       .result = json("[1, 2.0, null]"),
                                       .args = json(R"({"b": 1, "a": 2})"),
                                       .proposed = true};
        row.engine = ChatEngineKind::claude;
        const Json record = chatMessageToPlainJson(row, true, AppLocale::en);
        QCOMPARE(QString::fromStdString(record.at("status")), u"cancelled"_s);
        QCOMPARE(QString::fromStdString(record.at("createdAt")), u"2025-01-01T00:00:05.000Z"_s);
        const ChatRow back = chatMessageFromPlainJson(record);
        QCOMPARE(jsonText(chatMessageToPlainJson(*back, true, AppLocale::en)), jsonText(record));
        QCOMPARE(std::get<ImageBlock>(back->content[1]).id, u"i"_s);
        QVERIFY(std::get<ToolResultBlock>(back->content[3]).proposed);
    }

    void whatIsWrittenCanBeRead()
    {
        ChatMessage row = *answer(u"a"_s, 1);
        row.content << ToolResultBlock{.args =
                                           parseJson("{\"a\":" + QByteArray(198, '[') + QByteArray(198, ']') + "}")};
        const Json conversation{{"sessions", {session(recordsOf({chatRow(row)}, true, {}))}}};
        QCOMPARE(validatedSessions(jsonText(conversation), {}).size(), 1u);
    }

    void evidenceIsKeptWhereItCanBeShown()
    {
        ChatMessage row = *answer(u"a"_s, 1);
        for (int i = 0; i < 6; ++i)
            row.dictionaryEvidence << evidence(QString::number(i), 3);
        const Json record = chatMessageToPlainJson(row);
        QCOMPARE(record.at("dictionaryEvidence").size(), 4u);
        QCOMPARE(chatMessageFromPlainJson(record)->dictionaryEvidence.first().examples.size(), 2);
        QVERIFY(!chatMessageToPlainJson(row, false).contains("dictionaryEvidence"));

        Json damaged = record;
        damaged["dictionaryEvidence"][0]["examples"][0]["dictionaryEntryId"] = "other";
        damaged["dictionaryEvidence"][1]["term"] = " ";
        damaged["dictionaryEvidence"][2] = 5;
        const auto read = chatMessageFromPlainJson(damaged)->dictionaryEvidence;
        QCOMPARE(read.size(), 2);
        QCOMPARE(read.first().examples.size(), 1);
        damaged["role"] = "user";
        QVERIFY(chatMessageFromPlainJson(damaged)->dictionaryEvidence.isEmpty());
    }

    void refusesWhatIsNoRecord_data()
    {
        QTest::addColumn<QByteArray>("change");
        QTest::newRow("no id") << QByteArray(R"({"id": null})");
        QTest::newRow("role") << QByteArray(R"({"role": "teacher"})");
        QTest::newRow("status") << QByteArray(R"({"status": "done"})");
        QTest::newRow("time") << QByteArray(R"({"createdAt": "yesterday"})");
        QTest::newRow("content") << QByteArray(R"({"content": {}})");
        QTest::newRow("a block") << QByteArray(R"({"content": ["text"]})");
        QTest::newRow("unknown block") << QByteArray(R"({"content": [{"type": "video"}]})");
        QTest::newRow("text") << QByteArray(R"({"content": [{"type": "text", "text": 5}]})");
        QTest::newRow("error") << QByteArray(R"({"errorCode": 5})");
    }
    void refusesWhatIsNoRecord()
    {
        QFETCH(QByteArray, change);
        Json record = chatMessageToPlainJson(*question(u"q"_s, 1));
        record.update(parseJson(change));
        QVERIFY_THROWS_EXCEPTION(JsonError, chatMessageFromPlainJson(record));
    }

    void halfAnAttachmentShowsItsLabel()
    {
        const Json block =
            json(R"({"type": "text", "text": "[File]", "attachment": {"kind": "file", "id": "f", "name": "x"}})");
        QCOMPARE(std::get<TextBlock>(*chatBlockFromJson(block)).text, u"[File]"_s);
    }

    void canonicalOrderIsThatOfUtf16()
    {
        const Json value = json(R"({"b": [{"z": 1, "a": 2}], "ﬀ": 1, "🐋": 2, "": 3, "a": 4})");
        QCOMPARE(QString::fromUtf8(jsonText(canonicalJson(value))),
                 u"{\"\":3,\"a\":4,\"b\":[{\"a\":2,\"z\":1}],\"🐋\":2,\"ﬀ\":1}"_s);
    }

    // Or two devices would upload the same conversation at each other for ever.
    void copiesOfOtherDevicesSayTheSame()
    {
        ChatMessage row = *question(u"q"_s, 1);
        row.content << ImageBlock{u"i"_s, u"image/png"_s};
        row.webSearch = true;
        const Json korean = session(recordsOf({chatRow(row)}, true, AppLocale::ko));
        Json backup{{"sessions", Json::array({session(recordsOf({chatRow(row)}, true, AppLocale::en))})}};
        sanitizeChatBackup(backup, AppLocale::en);
        Json english = backup["sessions"][0];
        QCOMPARE(std::get<TextBlock>(chatMessageFromPlainJson(english["messages"][0])->content[1]).text, u"[Image]"_s);
        english["responseLanguage"] = "ja";
        english["titleGenerationAttempted"] = true;
        QCOMPARE(conversationDigest(english), conversationDigest(korean));
        english["title"] = "other";
        QVERIFY(conversationDigest(english) != conversationDigest(korean));
    }

    void mergingLosesNoTurn()
    {
        const auto here = session(recordsOf({question(u"1"_s, 1), answer(u"1a"_s, 2), question(u"3"_s, 30)}, true, {}));
        const auto there = session(
            recordsOf({question(u"2"_s, 20), answer(u"2a"_s, 21), question(u"3"_s, 30), answer(u"3a"_s, 31)}, true, {}),
            u"General"_s, u"2025-01-03"_s);
        for (const Json &merged : {mergedSession(here, there, {}), mergedSession(there, here, {})}) {
            ChatRows rows;
            for (const Json &message : merged.at("messages"))
                rows << chatMessageFromPlainJson(message);
            QCOMPARE(idsOf(rows), QStringList({u"1"_s, u"1a"_s, u"2"_s, u"2a"_s, u"3"_s, u"3a"_s}));
            QCOMPARE(conversationDigest(merged), conversationDigest(mergedSession(here, there, {})));
        }
    }

    // The finished answer counts, however late the failure; without one, both devices choose alike.
    void bothDevicesChooseTheSameAnswer()
    {
        using enum ChatMessageStatus;
        const auto with = [](const QString &text, ChatMessageStatus status, AppLocale labels, int time = 2) {
            ChatMessage asked = *question(u"q"_s, 1);
            asked.content << ImageBlock{u"i"_s, u"image/png"_s};
            return session(recordsOf({chatRow(asked), answer(u"a"_s, time, text, status)}, true, labels));
        };
        const auto textAfter = [](const Json &local, const Json &incoming) {
            return textOf(*chatMessageFromPlainJson(mergedSession(local, incoming, {}).at("messages")[1]));
        };
        const Json finished = with(u"a"_s, complete, AppLocale::ko), failure = with(u"b"_s, failed, AppLocale::en, 9);
        QCOMPARE(textAfter(finished, failure), u"a"_s);
        QCOMPARE(textAfter(failure, finished), u"a"_s);
        const Json half = with(u"a"_s, cancelled, AppLocale::ko), more = with(u"ab"_s, cancelled, AppLocale::en);
        QCOMPARE(textAfter(half, more), textAfter(more, half));
    }

    // Whatever two devices have made of a conversation, after an upload each they say the same, and it ends there.
    void devicesComeToRest()
    {
        QRandomGenerator random(7);
        const auto pick = [&random](int below) { return int(random.bounded(below)); };
        int clock = 0;
        const auto copy = [&](AppLocale labels) {
            ChatRows rows;
            for (int turn = 0; turn < 5; ++turn) {
                if (pick(3) == 0)
                    continue;
                if (pick(3) == 0)
                    rows << chatLine(ChatRole::system, u"w%1"_s.arg(turn), 10 * turn - 1);
                ChatMessage asked = *question(u"q%1"_s.arg(turn), 10 * turn);
                if (turn % 2)
                    asked.content << ImageBlock{u"i"_s, u"image/png"_s};
                rows << chatRow(asked);
                if (pick(2))
                    rows << chatLine(ChatRole::tool, u"t%1"_s.arg(turn), 10 * turn + 1);
                const auto status = std::array{ChatMessageStatus::complete, ChatMessageStatus::cancelled,
                                               ChatMessageStatus::failed}[size_t(pick(3))];
                if (pick(4))
                    rows << answer(u"a%1"_s.arg(turn), 10 * turn + 2 + pick(2), QString::number(pick(3)), status);
            }
            ++clock;
            Json record = session(recordsOf(storedTurns(rows), true, labels), u"title %1"_s.arg(clock),
                                  u"2025-01-%1"_s.arg(10 + clock % 18));
            writeJson(record["titleOrigin"], nameOf(ChatTitleOrigin(pick(4))));
            writeJson(record["responseLanguage"], pick(2) ? u"ko"_s : u"ja"_s);
            if (pick(2))
                writeJson(record["titleUpdatedAt"], u"2025-02-%1"_s.arg(10 + clock % 18));
            return record;
        };
        for (int run = 0; run < 400; ++run) {
            Json devices[] = {copy(AppLocale::ko), copy(AppLocale::en)};
            Json archive = devices[0];
            int uploads = 0;
            for (int sync = 1; sync < 8; ++sync) {
                Json &device = devices[sync % 2];
                const auto labels = sync % 2 ? AppLocale::en : AppLocale::ko;
                if (conversationDigest(device) != conversationDigest(archive))
                    device = mergedSession(device, validatedSession(archive, labels), labels);
                if (conversationDigest(device) == conversationDigest(archive))
                    continue;
                Json backup{{"sessions", {device}}};
                sanitizeChatBackup(backup, labels);
                archive = backup["sessions"][0];
                ++uploads;
            }
            QVERIFY2(uploads <= 2, qPrintable(u"run %1: %2 uploads"_s.arg(run).arg(uploads)));
            QCOMPARE(conversationDigest(devices[0]), conversationDigest(devices[1]));
        }
    }

    void titlesGoByTheirOrigin()
    {
        const auto titled = [](const char *origin, const QString &title, const char *time) {
            Json titled = session(Json::array(), title);
            titled["titleOrigin"] = origin;
            titled["titleUpdatedAt"] = time;
            return titled;
        };
        const Json own = titled("manual", u"mine"_s, "2025-01-01"), old = titled("automatic", u"old"_s, "2025-02-01"),
                   newer = titled("automatic", u"new"_s, "2025-02-02");
        const auto titleOf = [](const Json &local, const Json &incoming) {
            return QString::fromStdString(mergedSession(local, incoming, {}).at("title"));
        };
        QCOMPARE(titleOf(own, newer), u"mine"_s);
        QCOMPARE(titleOf(newer, own), u"mine"_s);
        QCOMPARE(titleOf(old, newer), u"new"_s);
        QCOMPARE(titleOf(newer, old), u"new"_s);
        const Json sameTime = titled("automatic", u"other"_s, "2025-02-02");
        QCOMPARE(titleOf(newer, sameTime), titleOf(sameTime, newer));
    }

    void refusesWhatIsNoSnapshot_data()
    {
        QTest::addColumn<QByteArray>("change");
        QTest::addColumn<bool>("isValid");
        QTest::newRow("as it is") << QByteArray("{}") << true;
        QTest::newRow("longest key") << withKey(128) << true;
        QTest::newRow("key too long") << withKey(129) << false;
        QTest::newRow("no language") << QByteArray(R"({"responseLanguage": null})") << false;
        QTest::newRow("scope") << QByteArray(R"({"scope": "kanji"})") << false;
        QTest::newRow("time") << QByteArray(R"({"updatedAt": "now"})") << false;
        QTest::newRow("messages") << QByteArray(R"({"messages": [{}]})") << false;
        QTest::newRow("origin") << QByteArray(R"({"titleOrigin": 5})") << false;
        QTest::newRow("entity") << QByteArray(R"({"scopeEntityId": 5})") << false;
    }
    void refusesWhatIsNoSnapshot()
    {
        QFETCH(QByteArray, change);
        QFETCH(bool, isValid);
        Json record = session(recordsOf({question(u"q"_s, 1)}, true, {}));
        record.update(parseJson(change));
        const QByteArray one = jsonText(Json{{"sessions", {record}}}),
                         twice = jsonText(Json{{"sessions", {record, record}}});
        if (isValid)
            QCOMPARE(validatedSessions(one, {}).size(), 1u);
        else
            QVERIFY_THROWS_EXCEPTION(JsonError, validatedSessions(one, {}));
        QVERIFY_THROWS_EXCEPTION(JsonError, validatedSessions(twice, {}));
    }
};
QTEST_GUILESS_MAIN(ChatRecordsTest)
#include "chat_records_test.moc"
