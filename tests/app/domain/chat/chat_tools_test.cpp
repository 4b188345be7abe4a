#include "app/domain/chat/chat_tools.h"
#include "app/domain/chat/tool_error.h"

#include <QTest>

class ChatToolsTest : public QObject
{
    Q_OBJECT

    // What the model is told; empty when nothing is wrong.
    static QString refusal(auto call)
    {
        try {
            call();
            return {};
        } catch (const ChatToolError &error) {
            return error.message();
        }
    }
    static QByteArray itemsOf(const QString &tool, const QByteArray &arguments)
    {
        Json items = Json::array();
        const QList<Json> single = nativeBatchItems(tool, parseJson(arguments)).value();
        for (const Json &item : single)
            items.push_back(item);
        return jsonText(items);
    }

private Q_SLOTS:
    void everyConversationOffersTheSameTools()
    {
        const QStringList expected{
            u"search_idioms"_s,      u"search_words"_s,         u"lookup_word"_s,         u"add_word"_s,
            u"set_mastered"_s,       u"add_word_to_wordbook"_s, u"create_wordbook"_s,     u"edit_word"_s,
            u"edit_wordbook"_s,      u"list_wordbooks"_s,       u"list_words"_s,          u"list_quiz_sessions"_s,
            u"list_quiz_mistakes"_s, u"get_quiz_session"_s,     u"list_wordbook_words"_s, u"get_word_examples"_s,
        };
        for (const auto kind :
             {ChatScopeKind::general, ChatScopeKind::word, ChatScopeKind::wordbook, ChatScopeKind::quiz}) {
            QStringList names;
            for (const ChatToolDef &tool : nativeToolsFor(kind)) {
                names << tool.name;
                QCOMPARE(tool.isWrite, std::optional(isWriteTool(tool.name)));
            }
            QCOMPARE(names, expected);
        }
    }

    void fourToolsHaveAFormWithAList()
    {
        QVERIFY(getChatTool(u"lookup_word"_s)->inputSchema["properties"].contains("term"));
        QVERIFY(getNativeTool(u"lookup_word"_s)->inputSchema["properties"].contains("terms"));
        QCOMPARE(jsonText(getNativeTool(u"set_mastered"_s)->inputSchema),
                 R"({"type":"object","properties":{"wordIds":{"type":"array","description":"At most 100 words.",)"
                 R"("items":{"type":"string"}},"mastered":{"type":"boolean"}},"required":["wordIds","mastered"]})");
        QCOMPARE(getNativeTool(u"search_public_web"_s), getChatTool(u"search_public_web"_s));
        QCOMPARE(getNativeTool(u"no_tool"_s), nullptr);
        // A call of it counts as a proposal, which is then refused.
        QCOMPARE(getChatTool(u"remove_word_from_wordbook"_s)->isWrite, std::optional(true));
        QVERIFY(!isWriteTool(u"remove_word_from_wordbook"_s));
    }

    void aListOfChangesBecomesSingleOnes()
    {
        QCOMPARE(itemsOf(u"set_mastered"_s, R"({"mastered":true,"wordIds":["a","b"]})"),
                 R"([{"wordId":"a","mastered":true},{"wordId":"b","mastered":true}])");
        QCOMPARE(itemsOf(u"add_word"_s, R"({"items":[5,{"dictRef":"d"}]})"), R"([{},{"dictRef":"d"}])");
        QVERIFY(!nativeBatchItems(u"edit_word"_s, Json{{"wordIds", {"a"}}}));
        const QString noWords = u"Missing argument \"wordIds\": pass a list of at least one word id."_s;
        QCOMPARE(refusal([] { nativeBatchItems(u"add_word_to_wordbook"_s, parseJson(R"({"wordIds":[]})")); }), noWords);
        QCOMPARE(refusal([] { nativeBatchItems(u"add_word"_s, parseJson(R"({"dictRef":"d"})")); }),
                 u"Missing argument \"items\": pass a list of at least one item."_s);
    }

    void wrongArgumentsAreExplained_data()
    {
        QTest::addColumn<QString>("tool");
        QTest::addColumn<QByteArray>("arguments");
        QTest::addColumn<QString>("message");
        const auto row = [](const char *tool, const QByteArray &arguments, const QString &message = {}) {
            QTest::addRow("%s %s", tool, arguments.left(60).constData())
                << QString::fromLatin1(tool) << arguments << message;
        };
        const auto invalid = [](const char *key, const char *requirement, const char *tool) {
            return u"Invalid argument \"%1\": must be %2. Call %3 again with a corrected value."_s.arg(
                QLatin1String(key), QLatin1String(requirement), QLatin1String(tool));
        };
        const QString longName = invalid("name", "a non-empty string of at most 50 characters", "create_wordbook");
        row("create_wordbook", R"({"name":")" + QByteArray(50, 'x') + R"("})");
        row("create_wordbook", R"({"name":")" + QByteArray(51, 'x') + R"("})", longName);
        row("create_wordbook", R"({"name":"  "})", longName);
        row("create_wordbook", R"({"colour":"red"})",
            u"Unknown argument \"colour\": call create_wordbook again with only the arguments in its schema."_s);
        row("create_wordbook", "{}", u"Missing argument \"name\": call create_wordbook again with it set."_s);
        row("edit_word", R"({"wordId":"w","jlptLevel":null})");
        const QString level = invalid("jlptLevel", "an integer from 1 to 5", "edit_word");
        row("edit_word", R"({"wordId":"w","jlptLevel":0})", level);
        row("edit_word", R"({"wordId":"w","jlptLevel":2.5})", level);
        row("edit_word", R"({"wordId":"w","jlptLevel":18446744073709551615})", level);
        row("set_mastered", R"({"wordId":"w","mastered":"true"})",
            invalid("mastered", "true or false", "set_mastered"));
        row("add_word", R"({"dictRef":"d","meaning":"m","wordbookId":"@0"})");
        row("remove_word_from_wordbook", "{}",
            u"Unavailable action \"remove_word_from_wordbook\": not one of the write tools."_s);
        row("list_words", "{}", u"Unavailable action \"list_words\": not one of the write tools."_s);
    }
    void wrongArgumentsAreExplained()
    {
        QFETCH(QString, tool);
        QFETCH(QByteArray, arguments);
        QFETCH(QString, message);
        QCOMPARE(refusal([&] { checkWriteArguments(tool, parseJson(arguments)); }), message);
    }
};

QTEST_GUILESS_MAIN(ChatToolsTest)
#include "chat_tools_test.moc"
