#include "app/ui/auth/auth_error.h"
#include "app/ui/auth/auth_validation.h"
#include "app/ui/settings/account_error.h"
#include "l10n/texts.h"
#include "platform/http/http_client.h"

#include <QTest>

static QVariant refusal(int status, const QByteArray &body = "{}")
{
    return QVariant::fromValue(Failure(std::make_exception_ptr(
        HttpFailure(HttpFailure::Kind::badResponse, {}, HttpReply{.status = status, .body = body}))));
}

static const QVariant noConnection = QVariant::fromValue(
    Failure(std::make_exception_ptr(HttpFailure(HttpFailure::Kind::connectionError, "no network"))));

class AuthRulesTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void emails_data()
    {
        QTest::addColumn<QString>("email");
        QTest::addColumn<bool>("valid");
        QTest::newRow("usual") << "mina@example.com" << true;
        QTest::newRow("white space around") << u"\u3000 mina@example.com\n"_qs << true;
        QTest::newRow("ends in a dot") << "mina@example.com." << true;
        QTest::newRow("no dot but the last") << "mina@example." << false;
        QTest::newRow("no dot but the first") << "mina@.com" << false;
        QTest::newRow("nothing before") << "@example.com" << false;
        QTest::newRow("two at") << "mi@na@example.com" << false;
        QTest::newRow("space inside") << "mi na@example.com" << false;
        QTest::newRow("ideographic space inside") << u"mi\u3000na@example.com"_qs << false;
        QTest::newRow("line feed inside") << "mina@example.com\nx" << false;
        QTest::newRow("empty") << "" << false;
    }
    void emails()
    {
        QFETCH(QString, email);
        QTEST(AuthValidation::isValidEmail(email), "valid");
    }

    void passwords_data()
    {
        QTest::addColumn<QString>("password");
        QTest::addColumn<bool>("valid");
        QTest::newRow("letters and a digit") << "abcdefg1" << true;
        QTest::newRow("spaces count") << " abcde1 " << true;
        QTest::newRow("seven") << "abcdef1" << false;
        QTest::newRow("no digit") << "abcdefgh" << false;
        QTest::newRow("no letter") << "12345678" << false;
        QTest::newRow("only Korean letters") << u"비밀번호비밀번1"_qs << false;
        QTest::newRow("only wide digits") << u"abcdefgh１"_qs << false;
    }
    void passwords()
    {
        QFETCH(QString, password);
        QTEST(AuthValidation::isValidPassword(password), "valid");
    }

    void formsAreReady()
    {
        const QString email = u"mina@example.com"_qs, password = u"abcdefg1"_qs;
        QVERIFY(AuthValidation::canSubmitLogin(email, u"x"_qs));
        QVERIFY(!AuthValidation::canSubmitLogin(email, {}));
        QVERIFY(AuthValidation::canSubmitSignup(email, password, password, true, true));
        QVERIFY(!AuthValidation::canSubmitSignup(email, password, password + u' ', true, true));
        QVERIFY(!AuthValidation::canSubmitSignup(email, password, password, true, false));
        QVERIFY(!AuthValidation::canSubmitSignup(email, password, password, false, true));
    }

    void signUpShowsTheFirstMessageOfTheReply()
    {
        const QVariant fields = refusal(400, R"({"errors": {"password": "too common", "email": "unknown"}})");
        QCOMPARE(AuthError::signupErrorMessage(fields), u"too common"_qs);
        QCOMPARE(AuthError::signupFieldErrors(fields).value(u"email"_qs), u"unknown"_qs);
        QCOMPARE(AuthError::signupErrorMessage(refusal(400, R"({"detail": "closed", "errors": {}})")), u"closed"_qs);
        QCOMPARE(AuthError::signupErrorMessage(refusal(409)), textOf("auth.emailTaken"));
        for (const QVariant &failure : {refusal(400), refusal(500, R"({"errors": {"email": "x"}})"), noConnection}) {
            QCOMPARE(AuthError::signupErrorMessage(failure), textOf("auth.signupFailed"));
            QVERIFY(AuthError::signupFieldErrors(failure).isEmpty());
        }
    }

    void signInTellsAnUnverifiedAddressFromARefusal()
    {
        const QVariant unverified = refusal(403, R"({"code": "EMAIL_NOT_VERIFIED"})");
        QVERIFY(AuthError::isEmailNotVerified(unverified));
        QVERIFY(!AuthError::isEmailNotVerified(refusal(403)));
        QVERIFY(!AuthError::isEmailNotVerified(noConnection));
        QCOMPARE(AuthError::loginErrorMessage(refusal(401)), textOf("auth.loginInvalid"));
        QCOMPARE(AuthError::loginErrorMessage(refusal(403)), textOf("auth.loginFailed"));
        QCOMPARE(AuthError::loginErrorMessage(noConnection), textOf("auth.loginFailed"));
    }

    void linksCloseTheirSheetWhenTheAccountIsTheTrouble()
    {
        const QVariant expired = refusal(400, R"({"code": "INVALID_APPLE_TOKEN"})");
        const QVariant inUse = refusal(409, R"({"code": "GOOGLE_ACCOUNT_IN_USE"})");
        const QVariant password = refusal(400, R"({"code": "INVALID_CURRENT_PASSWORD"})");
        QVERIFY(AccountError::appleLinkShouldCloseSheet(expired) && !AccountError::googleLinkShouldCloseSheet(expired));
        QVERIFY(AccountError::googleLinkShouldCloseSheet(inUse) && !AccountError::appleLinkShouldCloseSheet(inUse));
        QVERIFY(!AccountError::appleLinkShouldCloseSheet(password) &&
                !AccountError::googleLinkShouldCloseSheet(password));
        QCOMPARE(AccountError::appleLinkErrorMessage(expired), textOf("settings.profile.appleAuthExpired"));
        QCOMPARE(AccountError::googleLinkErrorMessage(inUse), textOf("settings.profile.googleAccountInUse"));
        QCOMPARE(AccountError::googleLinkErrorMessage(noConnection), textOf("settings.profile.googleLinkFailed"));
        QCOMPARE(AccountError::googleLinkFieldError(password), textOf("settings.profile.passwordIncorrect"));
        QVERIFY(AccountError::googleLinkFieldError(inUse).isEmpty());
    }
};

QTEST_GUILESS_MAIN(AuthRulesTest)
#include "auth_rules_test.moc"
