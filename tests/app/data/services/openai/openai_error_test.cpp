#include "app/data/services/openai/openai_error.h"

#include <QTest>

using namespace std::chrono_literals;

class OpenAiErrorTest : public QObject
{
    Q_OBJECT
    static QString nameOfError(ProviderError error) { return errorOf(AiProvider::openai, error).code; }

private Q_SLOTS:
    void readsReplies_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("error"); // the members of its object
        QTest::addColumn<QString>("code");
        const auto row = [](int status, const char *error, const char *code) {
            QTest::addRow("%d %s", status, error) << status << QByteArray(error) << u"openai."_s + QLatin1String(code);
        };
        row(401, "", "auth");
        row(403, R"("code":"unsupported_Country_or_area")", "region");
        row(403, R"("type":"x_territory")", "region");
        row(403, R"("code":"forbidden")", "permission");
        row(404, "", "model_unavailable");
        row(429, "", "rate_limited");
        row(429, R"("code":"insufficient_quota")", "billing");
        row(429, R"("type":"insufficient_quota","code":"other")", "billing");
        row(429, R"("code":"project_spend_limit_exceeded")", "billing");
        row(400, "", "bad_request");
        row(400, R"("code":"context_length_exceeded","message":"the file is too long")", "input_too_large");
        row(400, R"("code":"invalid_prompt","message":"Your prompt was flagged")", "content_filtered");
        row(400, R"("code":"image_content_policy_violation","message":"The image was rejected")", "content_filtered");
        row(400, R"("param":"input[0].content[1].file_data")", "attachment_rejected");
        row(400, R"("code":"invalid_image")", "attachment_rejected");
        row(400, R"("message":"This PDF cannot be read")", "attachment_rejected");
        row(400, R"("message":"a webpage or a profile")", "bad_request");
        row(400, R"("message":7,"code":null)", "bad_request");
        for (const int status : {500, 502, 503, 504})
            row(status, "", "unavailable");
        for (const int status : {0, 302, 408, 501})
            row(status, "", "unexpected");
    }
    void readsReplies()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, error);
        QFETCH(QString, code);
        QCOMPARE(nameOfError(openAiErrorOf(status, "{\"error\":{" + error + "}}")), code);
    }

    void goesByTheStatusWhereTheBodySaysNothing()
    {
        for (const char *body : {"", "<html>busy</html>", "\xff\xfe", "[]", "{\"error\":\"busy\"}", "{\"error\":{\"co"})
            QCOMPARE(nameOfError(openAiErrorOf(429, body)), u"openai.rate_limited"_s);
    }

    void readsStreams_data()
    {
        QTest::addColumn<QByteArray>("error");
        QTest::addColumn<QString>("code");
        const auto row = [](const char *error, const char *code) {
            QTest::newRow(error) << QByteArray(error) << u"openai."_s + QLatin1String(code);
        };
        row(R"({"code":"credit_balance_exhausted"})", "billing");
        row(R"({"type":"unsupported_region"})", "region");
        row(R"({"code":"context_length_exceeded"})", "input_too_large");
        row(R"({"code":"slow_down"})", "rate_limited");
        row(R"({"code":"server_error","type":"rate_limit_error"})", "rate_limited");
        row(R"({"code":"server_is_overloaded"})", "unavailable");
        row(R"({"type":"authentication_error"})", "auth");
        row(R"({"code":"model_not_found"})", "model_unavailable");
        row(R"({"code":"content_filter"})", "content_filtered");
        row(R"({"code":"invalid_prompt"})", "content_filtered");
        row(R"({"code":"image_content_policy_violation"})", "content_filtered");
        row(R"({"code":"invalid_file"})", "attachment_rejected");
        row(R"({"message":"3 images are too many"})", "attachment_rejected");
        row(R"({})", "unexpected");
        row("null", "unexpected");
    }
    void readsStreams()
    {
        QFETCH(QByteArray, error);
        QFETCH(QString, code);
        QCOMPARE(nameOfError(openAiErrorOf(parseJson(error))), code);
    }

    void waitsBeforeItTriesAgain()
    {
        const auto none = std::optional<std::chrono::milliseconds>();
        for (const ProviderError busy : {ProviderError::rateLimited, ProviderError::unavailable}) {
            QCOMPARE(retryDelay(busy, 0, none, 1.2), 1200ms);
            QCOMPARE(retryDelay(busy, 1, none, 0.8), 2400ms);
            QCOMPARE(retryDelay(busy, 2, none, 1), none);
            QCOMPARE(retryDelay(busy, 1, 10s, 1.2), 10000ms);
            QCOMPARE(retryDelay(busy, 0, 10001ms, 1), none);
            QCOMPARE(retryDelay(busy, 2, 1s, 1), none);
        }
        QCOMPARE(retryDelay(ProviderError::network, 0, none, 1), 1000ms);
        QCOMPARE(retryDelay(ProviderError::network, 1, none, 1), none);
        for (const ProviderError final : {ProviderError::billing, ProviderError::timeout, ProviderError::badRequest})
            QCOMPARE(retryDelay(final, 0, 1s, 1), none);
    }

    void readsWhenToTryAgain()
    {
        QCOMPARE(parseRetryAfter(" 1.5 "), 1500ms);
        QCOMPARE(parseRetryAfter("0"), 0ms);
        for (const char *text : {"", "-1", "nan", "inf", "soon", "Fri, 25 Dec 2026 10:00:00 GMT"})
            QVERIFY2(!parseRetryAfter(text), text);
    }
};

QTEST_GUILESS_MAIN(OpenAiErrorTest)
#include "openai_error_test.moc"
