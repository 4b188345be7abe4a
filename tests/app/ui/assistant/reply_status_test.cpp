#include "app/ui/assistant/bubble/reply_status.h"
#include "app/ui/assistant/view_model/assistant_turn_rows.h"
#include "l10n/locale_settings.h"

#include <QTest>

using enum ReplyAction::Value;

class ReplyStatusTest : public QObject
{
    Q_OBJECT
    static ChatMessage failed(const QString &code, std::optional<ChatEngineKind> engine = ChatEngineKind::claude,
                              const QString &text = {})
    {
        return {.role = ChatRole::assistant,
                .content = {TextBlock{text}},
                .status = ChatMessageStatus::failed,
                .errorCode = code.isEmpty() ? std::nullopt : std::optional(code),
                .engine = engine};
    }

private Q_SLOTS:
    void initTestCase() { LocaleSettings::instance().setLocale(AppLocale::en); }

    void saysWhatWentWrong_data()
    {
        const auto engine = [](InferFailure failure) { return engineFailureCode(failure); };
        const QString general = u"Couldn’t generate a response."_s, hint = u"Please try again in a moment."_s;
        QTest::addColumn<ChatMessage>("row");
        QTest::addColumn<bool>("stoppedEarly");
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("detail");
        QTest::newRow("names the selected provider")
            << failed(u"gate.openAiKeyMissing"_s, {}) << false << u"Couldn't send this message."_s
            << u"Add your Claude API key before sending."_s;
        QTest::newRow("unknown gate") << failed(u"gate.moon"_s, {}) << false << u"Couldn't send this message."_s
                                      << QString();
        QTest::newRow("names the company")
            << failed(engine(InferFailure::overloaded)) << false << u"Anthropic isn't responding right now."_s
            << u"The problem is on Anthropic's side. Send again in a moment."_s;
        QTest::newRow("without a model") << failed(engine(InferFailure::modelUnavailable), ChatEngineKind::openai)
                                         << false << u"This API key can't use the gpt-6-luna model."_s
                                         << u"Check that your OpenAI account allows it, or add a different key."_s;
        QTest::newRow("with proposals") << failed(engine(InferFailure::rateLimited)) << true
                                        << u"It stopped before finishing."_s
                                        << u"Too many requests in a short time, so Anthropic paused them."_s;
        QTest::newRow("with proposals, too late")
            << failed(engine(InferFailure::timeout)) << true << u"It stopped before finishing."_s
            << u"The time limit was reached."_s;
        QTest::newRow("an earlier version's text")
            << failed({}, {}, u"The AI couldn't complete the response. Please try again."_s) << false << general
            << hint;
        QTest::newRow("an earlier version's own text")
            << failed({}, {}, u"No signal."_s) << false << general << u"No signal."_s;
        QTest::newRow("unknown failure") << failed(u"engine.moon"_s) << false << general << hint;
    }
    void saysWhatWentWrong()
    {
        QFETCH(ChatMessage, row);
        QFETCH(bool, stoppedEarly);
        const FailureCopy copy = failureCopy(row, stoppedEarly, AiProvider::claude);
        QTEST(copy.title, "title");
        QTEST(copy.detail, "detail");
    }

    // Every failure has both texts, and no value is missing in them.
    void eachFailureIsExplained()
    {
        QTest::failOnWarning(QRegularExpression(u"."_s));
        for (const AppLocale locale : {AppLocale::ko, AppLocale::en}) {
            LocaleSettings::instance().setLocale(locale);
            for (std::size_t i = 0; i < storedNames<InferFailure>.size(); ++i) {
                const FailureCopy copy =
                    failureCopy(failed(engineFailureCode(InferFailure(i))), false, AiProvider::openai);
                QVERIFY(!copy.title.isEmpty() && !copy.detail.isEmpty());
            }
        }
    }

    void offersWhatHelps()
    {
        const auto offered = [](ChatMessage row, AssistantGate gate = AssistantGate::chat) {
            return replyActionsFor(row, gate);
        };
        using Actions = QList<ReplyAction::Value>;
        ChatMessage row = failed(engineFailureCode(InferFailure::authRejected));
        QCOMPARE(offered(row), Actions{ChangeKey});
        QCOMPARE(offered(row, AssistantGate::openAiKeyMissing), Actions{EnterKey});
        QCOMPARE(offered(row, AssistantGate::openAiKeyChecking), Actions());
        QCOMPARE(offered(failed(engineFailureCode(InferFailure::regionUnsupported))), Actions());
        QCOMPARE(offered(failed(turnIncompleteCode)), Actions{EditQuestion});
        QCOMPARE(offered(failed(u"gate.intro"_s)), Actions{Resend});
        QCOMPARE(offered(failed({})), Actions{Resend});
        row.status = ChatMessageStatus::truncated;
        QCOMPARE(offered(row), Actions{ContinueReply});
        row.status = ChatMessageStatus::complete;
        QCOMPARE(offered(row, AssistantGate::intro), Actions());
    }
};

QTEST_GUILESS_MAIN(ReplyStatusTest)
#include "reply_status_test.moc"
