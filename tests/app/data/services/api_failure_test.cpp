#include "api/json_error.h"
#include "app/data/services/api_failure.h"
#include "platform/http/http_client.h"

#include <QTest>

static std::exception_ptr reply(int status, const QByteArray &body)
{
    return std::make_exception_ptr(
        HttpFailure(HttpFailure::Kind::badResponse, {}, HttpReply{.status = status, .body = body}));
}

class ApiFailureTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void readsWhatTheBackendSays()
    {
        const auto failure = apiFailureOf(
            reply(409, R"({"errors":{"term":"taken","a":3,"b":null},"code":"DUPLICATE_WORD","detail":"단어"})"));
        QCOMPARE(failure->statusCode, 409);
        QCOMPARE(failure->code, u"DUPLICATE_WORD"_s);
        QCOMPARE(failure->detail, u"단어"_s);
        using Errors = QList<std::pair<QString, QString>>;
        QCOMPARE(failure->errors, Errors({{u"term"_s, u"taken"_s}, {u"a"_s, u"3"_s}, {u"b"_s, u"null"_s}}));
    }

    void takesNothingForWhatItIsNot_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<bool>("hasCode");
        QTest::newRow("longest code") << "{\"code\":\"" + QByteArray(64, 'A') + "\"}" << true;
        QTest::newRow("too long") << "{\"code\":\"" + QByteArray(65, 'A') + "\"}" << false;
        for (const QByteArray body :
             {R"({"code":"duplicate"})", R"({"code":"_A"})", R"({"code":"A\n"})", R"({"code":7})",
              R"({"detail":{},"errors":["a"]})", "[1]", "", "<html>", "\"A\"", "{\"code\":\"\xff\"}"})
            QTest::newRow(body.constData()) << body << false;
        QTest::newRow("nested very deeply")
            << "{\"errors\":{\"a\":" + QByteArray(100'000, '[') + QByteArray(100'000, ']') + "}}" << false;
    }
    void takesNothingForWhatItIsNot()
    {
        QFETCH(QByteArray, body);
        QFETCH(bool, hasCode);
        const auto failure = apiFailureOf(reply(502, body));
        QCOMPARE(failure->statusCode, 502);
        QCOMPARE(!failure->code.isNull(), hasCode);
        QVERIFY(failure->detail.isNull() && failure->errors.isEmpty());
    }

    void whetherItMayHaveHappenedAllTheSame()
    {
        using Kind = HttpFailure::Kind;
        for (const Kind kind : {Kind::connectionLost, Kind::receiveTimeout, Kind::unusableReply})
            QVERIFY2(mayHaveHappened(std::make_exception_ptr(HttpFailure(kind))), HttpFailure::nameOf(kind));
        for (const Kind kind : {Kind::connectionError, Kind::connectionTimeout, Kind::sendTimeout, Kind::unknown})
            QVERIFY2(!mayHaveHappened(std::make_exception_ptr(HttpFailure(kind))), HttpFailure::nameOf(kind));
        for (const int status : {502, 504, 524})
            QVERIFY2(mayHaveHappened(reply(status, {})), qPrintable(QString::number(status)));
        for (const int status : {400, 409, 500, 503})
            QVERIFY2(!mayHaveHappened(reply(status, {})), qPrintable(QString::number(status)));
        QVERIFY(mayHaveHappened(std::make_exception_ptr(JsonTypeError("cut short"))));
        QVERIFY(!mayHaveHappened(nullptr));
    }

    void otherFailuresAreNone()
    {
        QVERIFY(!apiFailureOf(nullptr));
        QVERIFY(!apiFailureOf(std::make_exception_ptr(HttpFailure(HttpFailure::Kind::connectionError))));
        QVERIFY(!apiFailureOf(std::make_exception_ptr(std::runtime_error("no"))));
        QVERIFY(!apiFailureOf(std::make_exception_ptr(3)));
    }
};

QTEST_GUILESS_MAIN(ApiFailureTest)
#include "api_failure_test.moc"
