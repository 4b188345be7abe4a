#include "app/domain/chat/api_key.h"

#include <QTest>

class ApiKeyTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void checksWhatWasTyped_data()
    {
        using enum ApiKeyFormatIssue;
        using enum AiProvider;
        QTest::addColumn<AiProvider>("provider");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("masked"); // empty when it is refused
        QTest::addColumn<ApiKeyFormatIssue>("issue");
        const auto accepted = [](const char *name, AiProvider provider, const QString &typed, const QString &masked) {
            QTest::newRow(name) << provider << typed << masked << empty;
        };
        const auto refused = [](const char *name, AiProvider provider, const QString &typed, ApiKeyFormatIssue issue) {
            QTest::newRow(name) << provider << typed << QString() << issue;
        };
        accepted("with a line end", openai, u" sk-proj-abcd1234\r\n"_s, u"sk-…1234"_s);
        accepted("Claude", claude, u"sk-ant-api03-abcd"_s, u"sk-ant-…abcd"_s);
        accepted("shortest", claude, u"sk-ant-x"_s, u"sk-ant-…x"_s);
        accepted("longest", openai, u"sk-"_s + QString(509, u'a'), u"sk-…aaaa"_s);
        refused("nothing", openai, u" \n"_s, empty);
        refused("too long", openai, u"sk- "_s + QString(509, u'a'), tooLong);
        refused("space inside", openai, u"sk-ab cd"_s, whitespace);
        refused("wide space", openai, u"sk-ab\u3000cd"_s, whitespace);
        refused("control character", openai, u"sk-ab\u0085cd"_s, whitespace);
        refused("prefix alone", openai, u"sk-"_s, notAKey);
        refused("other text", claude, u"hello"_s, notAKey);
        refused("letter outside ASCII", openai, u"sk-abcé"_s, notAKey);
        refused("OpenAI's as Claude's", claude, u"sk-proj-abcd"_s, notAKey);
        refused("Claude's as OpenAI's", openai, u"sk-ant-api03-abcd"_s, notAKey);
        refused("sign-in token", claude, u"sk-ant-oat01-abcd"_s, notAKey);
        refused("Claude admin", claude, u"sk-ant-admin01-abcd"_s, adminKey);
        refused("OpenAI admin", openai, u"sk-admin-abcd"_s, adminKey);
    }
    void checksWhatWasTyped()
    {
        QFETCH(AiProvider, provider);
        QFETCH(QString, typed);
        QFETCH(QString, masked);
        const auto result = ByokApiKey::parse(provider, typed);
        if (masked.isEmpty()) {
            QVERIFY(std::holds_alternative<ApiKeyFormatIssue>(result));
            QTEST(std::get<ApiKeyFormatIssue>(result), "issue");
        } else {
            const auto &key = std::get<ByokApiKey>(result);
            QCOMPARE(key.value(), typed.trimmed());
            QCOMPARE(key.masked(), masked);
            QString logged;
            QDebug(&logged) << key;
            QVERIFY(!logged.contains(key.value()));
        }
    }
};

QTEST_APPLESS_MAIN(ApiKeyTest)
#include "api_key_test.moc"
