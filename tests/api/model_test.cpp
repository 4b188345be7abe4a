/*
 * Checks how API models are read from JSON and written back, what a failed reading says, how
 * enumerations match their wire texts and how QML sees a model. Several tests start from one
 * prepared word, as it is or with a piece replaced. Reading goes through parseJson() and
 * fromJson(), writing through toJson() and jsonText().
 */
#include "api/ai_feedback.h"
#include "api/dictionary.h"
#include "api/feedback.h"
#include "api/study.h"
#include "api/survey.h"
#include "api/word.h"

#include <QQmlComponent>
#include <QQmlEngine>
#include <QTest>

namespace {

// Its keys are unsorted, "new" belongs to no field, two numbers have fractions and optional fields
// such as notes are absent. failures() replaces pieces of it by their exact text and one row
// depends on its length, so a change here must be carried over there.
const QByteArray word = R"({"userId":"u","updatedAt":"2025-03-09T01:02:03.123456Z","term":"食べる","tags":["a","b"],)"
                        R"("reading":"たべる","priority":2.9,"meaning":"먹다","mastered":false,"leech":true,"id":"w",)"
                        R"("dictionaryEntryId":"d","createdAt":"2025-03-09T10:00:00+09:00","jlptLevel":5.0,"new":1})";

// Either step can throw: parseJson() for text that is not JSON, fromJson() for a missing field or
// an unfit value.
template <typename T>
T read(const QByteArray &text)
{
    return T::fromJson(parseJson(text));
}
template <typename T>
QByteArray written(const T &model)
{
    return jsonText(toJson(model));
}

// The kind of failure and what it says.
template <typename F>
QByteArray failureOf(F action)
{
    // Only the two JSON failures become text. Another exception passes through, and an action that
    // does not throw gives "none", which then shows up in the comparison.
    try {
        action();
    } catch (const JsonTypeError &failure) {
        return QByteArray("type: ") + failure.what();
    } catch (const JsonFormatError &failure) {
        return QByteArray("format: ") + failure.what();
    }
    return "none";
}

// Holds values that are easily lost on the way through text: 0.1 + 0.2 is not exactly 0.3 as a
// double, and nextReview ends in a single microsecond.
RecordReviewRequest rating()
{
    return {.cardState = 2,
            .cardType = u"example"_s,
            .difficulty = 5,
            .easeFactor = 2.5,
            .intervalDays = 3,
            .nextReview = *DateTime::fromText("2025-03-12T00:00:00.000001Z"),
            .quality = 3,
            .reviewId = u"r"_s,
            .snapshot = ReviewSnapshot{.example = ExampleSnapshot{.answer = u"答え"_s, .choices = {u"一"_s}}},
            .stability = 0.1 + 0.2,
            .wordId = u"w"_s};
}

} // namespace

class ModelTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Keys are written sorted, unknown ones are gone and unset optionals appear as null.
    void readsAnyOrderAndWritesItsOwn()
    {
        const auto model = read<WordResponse>(word);
        // 2.9 is cut to 2, not rounded to 3.
        QCOMPARE(model.priority, 2);
        QCOMPARE(model.jlptLevel, 5);
        QCOMPARE(model.notes, std::nullopt);
        // createdAt came as 10:00 at +09:00 and is written as 01:00 UTC.
        QCOMPARE(
            written(model),
            R"({"createdAt":"2025-03-09T01:00:00.000Z","dictionaryEntryId":"d","id":"w","jlptLevel":5,"leech":true,)"
            R"("mastered":false,"masteredAt":null,"meaning":"먹다","notes":null,"partOfSpeech":null,"priority":2,)"
            R"("reading":"たべる","semanticCategory":null,"tags":["a","b"],"term":"食べる",)"
            R"("updatedAt":"2025-03-09T01:02:03.123456Z","userId":"u"})");
        QCOMPARE(read<WordResponse>(written(model)), model);
    }

    void whatIsStoredReadsBackToTheSameText()
    {
        // 1 << 40 is 1099511627776, which needs more than 32 bits.
        const QByteArray text = written(CorrectReviewRequest{.expectedRevision = 1LL << 40, .review = rating()});
        // Fields that can hold fractions are written as 5.0 and 3.0 even for whole values, while
        // whole-number fields stay 2 and 0.
        QVERIFY2(text.startsWith(R"({"expectedRevision":1099511627776,"review":{"cardState":2,"cardType":"example",)"
                                 R"("difficulty":5.0,"easeFactor":2.5,"elapsedDays":0,"intervalDays":3.0,)"),
                 text);
        QVERIFY2(text.contains(R"("nextReview":"2025-03-12T00:00:00.000001Z")"), text);
        QVERIFY2(text.contains(R"("picked":null,"sentence":""},"writing":null})"), text);
        // Comparing the texts shows that no digit was lost, stability included.
        QCOMPARE(written(read<CorrectReviewRequest>(text)), text);
    }

    void emptyMapsAndLists()
    {
        QVERIFY(read<WordExampleBatchResponse>(R"({"examplesByEntry":{}})").examplesByEntry.isEmpty());
        const QByteArray reply =
            R"({"found":{"食べる":[{"japanese":[],"jlpt":[],"senses":[],"slug":"s"}]},"missing":["x"]})";
        const auto batch = read<DictionaryBatchResponse>(reply);
        // A list that is absent stays unset, unlike the empty lists given beside it.
        QCOMPARE(batch.found.value(u"食べる"_s).value(0).tags, std::nullopt);
        QCOMPARE(read<DictionaryBatchResponse>(written(batch)), batch);
    }

    // Each row replaces one piece of the prepared word and names the exact failure expected, which
    // is also the name of the row.
    void failures_data()
    {
        QTest::addColumn<QByteArray>("from");
        QTest::addColumn<QByteArray>("to");
        QTest::addColumn<QByteArray>("failure");
        const auto row = [](const char *from, const char *to, const char *failure) {
            QTest::newRow(failure) << QByteArray(from) << QByteArray(to) << QByteArray(failure);
        };
        row(R"("term":"食べる",)", "", "type: WordResponse.term is missing");
        row(R"("id":"w")", R"("id":null)", "type: WordResponse.id: expected a text, found null");
        row(R"("jlptLevel":5.0)", R"("jlptLevel":"5")",
            "type: WordResponse.jlptLevel: expected a number, found string");
        // 3e9 is above 2147483647, the largest 32-bit integer, and must fail instead of wrapping
        // around.
        row(R"("priority":2.9)", R"("priority":3e9)", "type: WordResponse.priority: the number is too large");
        row(R"("leech":true)", R"("leech":1)", "type: WordResponse.leech: expected true or false, found number");
        // The failure names the list but not the position of the element.
        row(R"(["a","b"])", R"(["a",2])", "type: WordResponse.tags: expected a text, found number");
        row("+09:00", " soon", "format: WordResponse.createdAt: not an ISO 8601 date");
        // The position counts bytes, and each Japanese or Korean letter here takes three. The word
        // has 275 bytes; without the brace 274 remain, and the failure is at the next one.
        row(R"("new":1})", R"("new":1)", "format: not JSON: at byte 275");
        // No field reads "new", so this failure comes from the parser: 1e999 does not fit in a
        // double.
        row(R"("new":1)", R"("new":1e999)", "format: not JSON: a number is too large");
        // A parser that calls itself for each bracket could run out of stack here, so the depth
        // must be limited.
        const QByteArray deep = "\"new\":" + QByteArray(100'000, '[') + QByteArray(100'000, ']');
        row(R"("new":1)", deep, "format: the JSON is nested too deeply");
    }
    void failures()
    {
        QFETCH(QByteArray, from);
        QFETCH(QByteArray, to);
        // If the piece no longer occurred, nothing would be replaced and the row would test the
        // unchanged word.
        QVERIFY(word.contains(from));
        QTEST(failureOf([&] { read<WordResponse>(QByteArray(word).replace(from, to)); }), "failure");
    }

    // A failure inside a list names the outer field first, then the field of the element. At the
    // top level there is no field to name.
    void failuresNameTheWayToTheValue()
    {
        QCOMPARE(failureOf([] { read<WordListResponse>(R"({"totalCount":1,"words":[{}]})"); }),
                 "type: WordListResponse.words: WordResponse.createdAt is missing");
        QCOMPARE(failureOf([] { read<WordListResponse>("[]"); }), "type: expected an object, found array");
        QCOMPARE(failureOf([] { parseJson(" "); }), "type: expected JSON, found nothing");
    }

    void enumerations()
    {
        QCOMPARE(enumFromWire<SubmitErrorReportRequestDetail>(u"kanji_reading"_s),
                 SubmitErrorReportRequestDetail::KanjiReading);
        // Wire texts are matched by case. This enumeration falls back to Unknown, whereas the
        // engine below has no fallback and throws.
        QCOMPARE(enumFromWire<SubmitErrorReportRequestDetail>(u"KANJI_READING"_s),
                 SubmitErrorReportRequestDetail::Unknown);
        QCOMPARE(definedValues<AiReportRequestDetail>().size(), 5);
        QCOMPARE(definedValues<AiReportRequestDetail>().last(), AiReportRequestDetail::Other);
        QCOMPARE(wireText(AiReportRequestEngine::Openai), u"OPENAI"_s);
        QCOMPARE(shownText(AiReportRequestDetail::Unknown), u"AiReportRequestDetail.$unknown"_s);
        // Writing Unknown is a mistake of the program and not of the data, hence a logic_error
        // instead of a JSON failure.
        QVERIFY_THROWS_EXCEPTION(std::logic_error, written(AiReportRequest{.detail = AiReportRequestDetail::Unknown}));
        QVERIFY_THROWS_EXCEPTION(JsonFormatError, enumFromWire<AiReportRequestEngine>(u"?"_s));
    }

    // The models are handed to a small QML object, which gathers what it reads from them in one
    // list.
    void qmlReadsModels()
    {
        QQmlEngine engine;
        engine.addImportPath(u"qrc:/qml"_s);
        QQmlComponent component(&engine);
        component.setData(R"(import QtQml
                             import Tamiro.Api
                             QtObject {
                                 required property var page
                                 required property var item
                                 property var word: page.words[0]
                                 property var results: [
                                     page.words.length, word.term, word.jlptLevel, word.notes === undefined,
                                     word.createdAt.getTime(), word.tags.join("+"),
                                     item.status === Api.AuthoredFeedbackStatus.Complete
                                 ]
                             })",
                          {});
        const WordListResponse page{.totalCount = 1, .words = {read<WordResponse>(word)}};
        const AuthoredFeedbackHistoryItem item{.status = AuthoredFeedbackStatus::Complete};
        // Required properties must be there at creation; set afterwards, they would come too late
        // and no object would be made.
        const std::unique_ptr<QObject> object(component.createWithInitialProperties(
            {{u"page"_s, QVariant::fromValue(page)}, {u"item"_s, QVariant::fromValue(item)}}));
        QVERIFY2(object, qPrintable(component.errorString()));
        // The true after the 5 says that an unset optional is undefined in QML. The long number is
        // createdAt in milliseconds since 1970, 01:00 UTC on 9 March 2025.
        const QVariantList expected{1, u"食べる"_s, 5, true, 1741482000000.0, u"a+b"_s, true};
        QCOMPARE(object->property("results").value<QJSValue>().toVariant().toList(), expected);
    }
};

QTEST_GUILESS_MAIN(ModelTest)
#include "model_test.moc"
