#include "app/data/services/claude/claude_errors.h"

#include <QTest>

class ClaudeErrorsTest : public QObject
{
    Q_OBJECT

    static Json errorWith(const char *type, const char *message)
    {
        return Json::object({{"type", type}, {"message", message}});
    }
    static QString codeOf(ProviderError error) { return errorOf(AiProvider::claude, error).code; }

private Q_SLOTS:
    void readsRefusals_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QString>("code");
        const auto row = [](int status, const char *message, const char *code, const char *type = "x") {
            const Json body = Json::object({{"type", "error"}, {"error", errorWith(type, message)}});
            QTest::addRow("%d %s %s", status, type, message)
                << status << jsonText(body) << u"claude."_s + QLatin1String(code);
        };
        row(400, "Your credit balance is too low", "billing");
        row(400, "No.", "billing", "billing_error");
        row(400, "Prompt is too long: 3 pages", "input_too_large");
        row(400, "Output blocked by content filtering policy", "content_filtered");
        row(400, "Could not process image", "attachment_rejected");
        row(400, "Could not read the webpage", "bad_request");
        row(401, "", "auth");
        row(402, "", "billing");
        row(403, "", "permission");
        row(404, "", "model_unavailable");
        row(408, "", "unexpected");
        row(413, "The PDF is too large", "attachment_rejected");
        row(413, "Too large", "input_too_large");
        row(429, "You have reached your usage limit", "billing");
        row(429, "Slow down", "rate_limited");
        row(501, "", "unexpected");
        for (const int status : {500, 502, 503, 504, 529})
            row(status, "", "unavailable");
        row(302, "", "unexpected");
        for (const char *body : {"", "<html>the image</html>", "[]", R"({"error":"image"})"})
            QTest::addRow("400 with %s", body) << 400 << QByteArray(body) << u"claude.bad_request"_s;
    }
    void readsRefusals()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, body);
        QTEST(codeOf(claudeErrorOf(status, body)), "code");
    }

    void readsErrorsInTheStream_data()
    {
        QTest::addColumn<QString>("code");
        QTest::addColumn<QByteArray>("message");
        const auto row = [](const char *type, const char *code, const char *message = "") {
            QTest::addRow("%s: %s", type, message) << u"claude."_s + QLatin1String(code) << QByteArray(message);
        };
        row("overloaded_error", "unavailable");
        row("api_error", "unavailable");
        row("rate_limit_error", "rate_limited", "usage limit");
        row("authentication_error", "auth");
        row("permission_error", "permission");
        row("not_found_error", "model_unavailable");
        row("billing_error", "billing");
        row("request_too_large", "input_too_large");
        row("invalid_request_error", "bad_request");
        row("invalid_request_error", "input_too_large", "too many tokens");
        row("invalid_request_error", "content_filtered", "Output blocked by content filtering policy");
        row("new_error", "attachment_rejected", "bad file");
        row("new_error", "unexpected");
    }
    void readsErrorsInTheStream()
    {
        QFETCH(QByteArray, message);
        const QByteArray type = QByteArray(QTest::currentDataTag()).split(':').first();
        QTEST(codeOf(claudeErrorIn(errorWith(type, message))), "code");
    }
};

QTEST_GUILESS_MAIN(ClaudeErrorsTest)
#include "claude_errors_test.moc"
