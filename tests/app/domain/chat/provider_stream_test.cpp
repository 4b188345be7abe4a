#include "app/domain/chat/provider_stream.h"

#include <QTest>

static QByteArray described(const SseEvent &event)
{
    if (const auto *message = std::get_if<SseMessage>(&event))
        return message->event.value_or(u"-"_s).toUtf8() + jsonText(message->data);
    return std::holds_alternative<SseDone>(event) ? "done" : "malformed";
}

// The events of a body that arrives in these pieces.
static QByteArray decoded(const QByteArrayList &pieces)
{
    SseDecoder decoder;
    QByteArrayList events;
    for (const QByteArray &piece : pieces) {
        for (const SseEvent &event : decoder.add(piece))
            events << described(event);
    }
    for (const SseEvent &event : decoder.finish())
        events << "end:" + described(event);
    return events.join(' ');
}

class ProviderStreamTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void decodesEvents_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QByteArray>("events");
        const auto row = [](const char *name, const char *body, const char *events) {
            QTest::newRow(name) << QByteArray(body) << QByteArray(events);
        };
        row("without a name", "data: {\"a\":1}\n\n", "-{\"a\":1}");
        row("named", "event: start\ndata: {}\n\ndata: {}\n\n", "start{} -{}");
        row("a name without data is forgotten", "event: start\n\ndata: {}\n\n", "-{}");
        row("the later name counts", "event: a\nevent: b\ndata: {}\n\n", "b{}");
        row("data in several lines", "data: {\"a\":\ndata: 1}\n\n", "-{\"a\":1}");
        row("an empty line of data", "data\ndata: {}\n\n", "-{}");
        row("done", "data: [DONE]\n\ndata:[DONE]\n\ndata: [DONE] \n\n", "done done malformed");
        row("one space is no part of the data", "data:  [DONE]\n\n", "malformed");
        row("no object", "data: [1]\n\ndata: nothing\n\ndata:\n\n", "malformed malformed malformed");
        row("comments and other fields", ": ping\n\nid: 3\nretry: 5\ndata: {}\n\n", "-{}");
        row("all line breaks", "event: a\r\ndata: {}\r\n\r\nevent: b\rdata: {}\r\r", "a{} b{}");
        row("not closed", "data: {}\n\ndata: {\"a\":1}", "-{} end:-{\"a\":1}");
        row("cut off", "data: {}\n\ndata: {\"a\":", "-{}");
        row("done, not closed", "data: [DONE]\n", "end:done");
        row("characters", "data: {\"a\":\"猫😀\"}\n\n", "-{\"a\":\"猫😀\"}");
        row("bytes that are no text", "data: {\"a\":\"x\xff\"}\n\n", "-{\"a\":\"x\xEF\xBF\xBD\"}");
        row("half an emoji", R"(data: {"a":"\ud83d","b":"\ud83d\ude00","c":"\ude00\\ud83d\ud83dx"})",
            "end:-{\"a\":\"\xEF\xBF\xBD\",\"b\":\"😀\",\"c\":\"\xEF\xBF\xBD\\\\ud83d\xEF\xBF\xBDx\"}");
    }
    void decodesEvents()
    {
        QFETCH(QByteArray, body);
        QFETCH(QByteArray, events);
        QCOMPARE(decoded({body}), events);
        for (qsizetype cut = 1; cut < body.size(); ++cut)
            QCOMPARE(decoded({body.first(cut), body.sliced(cut)}), events);
        QByteArrayList bytes;
        for (const char byte : body)
            bytes << QByteArray(1, byte);
        QCOMPARE(decoded(bytes), events);
    }

    void dropsOptionalNulls_data()
    {
        QTest::addColumn<QString>("tool");
        QTest::addColumn<QByteArray>("arguments");
        QTest::addColumn<QByteArray>("kept");
        QTest::newRow("optional") << u"create_wordbook"_s << QByteArray(R"({"name":"N5","description":null})")
                                  << QByteArray(R"({"name":"N5"})");
        QTest::newRow("required") << u"create_wordbook"_s << QByteArray(R"({"name":null})")
                                  << QByteArray(R"({"name":null})");
        QTest::newRow("in a list of objects")
            << u"add_word"_s << QByteArray(R"({"items":[{"dictRef":"d1","meaning":null,"wordbookId":null},3]})")
            << QByteArray(R"({"items":[{"dictRef":"d1","meaning":null},3]})");
        QTest::newRow("in a list of texts")
            << u"lookup_word"_s << QByteArray(R"({"terms":["猫",null]})") << QByteArray(R"({"terms":["猫",null]})");
        QTest::newRow("unknown tool") << u"fly"_s << QByteArray(R"({"to":null})") << QByteArray(R"({"to":null})");
    }
    void dropsOptionalNulls()
    {
        QFETCH(QString, tool);
        QFETCH(QByteArray, arguments);
        QFETCH(QByteArray, kept);
        QCOMPARE(jsonText(withoutOptionalNulls(tool, parseJson(arguments))), kept);
    }
};

QTEST_GUILESS_MAIN(ProviderStreamTest)
#include "provider_stream_test.moc"
