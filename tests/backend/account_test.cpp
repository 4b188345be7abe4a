#include "tests/support/dev_server.h"

#include <QtTest>

using Json = nlohmann::ordered_json;

class AccountTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase() { m_server = std::make_unique<DevServer>(); }
    void cleanup() { m_server->forget(); }

    void aNewLearnerVerifiesTheAddressBeforeSigningIn()
    {
        DevClient learner(m_server->port());
        const Json form = signUpForm("new@tamiro.test");
        QCOMPARE(learner.post("/v1/auth/signup", form).status, 200);
        QCOMPARE(learner.post("/v1/auth/signup", form).status, 409);
        QCOMPARE(signIn(learner, "new@tamiro.test").json["code"], Json("EMAIL_NOT_VERIFIED"));
        QCOMPARE(learner.get("/v1/auth/me").status, 401);

        openLink("new@tamiro.test");
        const Json user = signIn(learner, "new@tamiro.test").json;
        QCOMPARE(user["emailVerified"], Json(true));
        QCOMPARE(user["consentRequired"], Json(false));
        QCOMPARE(learner.get("/v1/auth/me").json, user);
        QCOMPARE(learner.get("/v1/profile").json["jlptLevel"], Json(4));

        QCOMPARE(learner.post("/v1/auth/logout").status, 200);
        QCOMPARE(learner.get("/v1/auth/me").status, 401);
    }

    void namesTheFieldThatIsWrong()
    {
        DevClient learner(m_server->port());
        Json form = signUpForm("weak@tamiro.test");
        form["password"] = "비밀번호비밀번호1";
        const DevReply refused = learner.post("/v1/auth/signup", form);
        QCOMPARE(refused.status, 400);
        QVERIFY(refused.json["errors"].contains("password"));
        QVERIFY(learner.post("/v1/auth/signup", signUpForm("no address")).json["errors"].contains("email"));
    }

    void locksOutAfterManyWrongPasswords()
    {
        DevClient learner(m_server->port());
        for (int attempt = 0; attempt < 10; ++attempt)
            QCOMPARE(signIn(learner, "second@tamiro.test", "guess").status, 401);
        QCOMPARE(signIn(learner, "second@tamiro.test").status, 429);
        m_server->setClock(QDateTime::currentDateTimeUtc().addSecs(16 * 60).toString(Qt::ISODate).toStdString());
        QCOMPARE(signIn(learner, "second@tamiro.test").status, 200);
    }

    void aMailedLinkSetsANewPasswordOnce()
    {
        DevClient learner(m_server->port());
        QCOMPARE(learner.post("/v1/auth/password-reset/request", {{"email", "learner@tamiro.test"}}).status, 200);
        QCOMPARE(learner.post("/v1/auth/password-reset/request", {{"email", "nobody@tamiro.test"}}).status, 200);
        const QByteArray link = linkFor("learner@tamiro.test");
        const auto choose = [&](const QByteArray &password) {
            learner.send("POST", link, "application/x-www-form-urlencoded", "password=" + password);
        };
        choose("fresh+pass1%26"); // a "+" in a form is a space
        QCOMPARE(signIn(learner, "learner@tamiro.test", "fresh pass1&").status, 200);
        choose("stolen123");
        QCOMPARE(signIn(learner, "learner@tamiro.test", "stolen123").status, 401);

        const Json change{{"currentPassword", "fresh pass1&"}, {"newPassword", "tamiro123"}};
        QCOMPARE(learner.post("/v1/auth/password", change).status, 200);
        QCOMPARE(learner.post("/v1/auth/password", change).json["code"], Json("INVALID_CURRENT_PASSWORD"));
    }

    void aProfileKeepsWhatIsSentAsNull()
    {
        DevClient learner = m_server->signedIn("profile@tamiro.test");
        const Json wanted{{"avatarUrl", nullptr}, {"jlptLevel", 1}, {"nickname", nullptr}, {"studyPurpose", nullptr}};
        const Json profile = learner.put("/v1/profile", wanted).json;
        QCOMPARE(profile["jlptLevel"], Json(1));
        QCOMPARE(profile["nickname"], Json("profile"));
    }

    void showsAnUploadedAvatarToEverybody()
    {
        DevClient learner = m_server->signedIn("avatar@tamiro.test");
        const QByteArray picture =
            QByteArray::fromHex("ffd8ffe000104a46494600") + "\r\n--x\r\n\r\n" + QByteArray(3, '\0');
        const DevReply reply = upload(learner, picture);
        QCOMPARE(reply.status, 200);
        const QByteArray path = QByteArray::fromStdString(reply.json["avatarUrl"].get<std::string>());
        QCOMPARE(DevClient(m_server->port()).get(path).body, picture);

        QCOMPARE(upload(learner, "just a text").status, 400);
        QCOMPARE(upload(learner, picture + QByteArray(5 << 20, 'x')).status, 413);
    }

    void linksAProviderToOneAccountOnly()
    {
        const Json token{{"idToken", "dev:g@tamiro.test"}, {"currentPassword", ""}};
        DevClient first = m_server->signedIn("link1@tamiro.test"), second = m_server->signedIn("link2@tamiro.test");
        QCOMPARE(first.post("/v1/profile/google-link", token).json["googleLinked"], Json(true));
        QCOMPARE(second.post("/v1/profile/google-link", token).json["code"], Json("GOOGLE_ACCOUNT_IN_USE"));
        QCOMPARE(second.post("/v1/profile/google-link", {{"idToken", "forged"}}).json["code"],
                 Json("INVALID_GOOGLE_TOKEN"));

        DevClient elsewhere(m_server->port());
        QCOMPARE(elsewhere.post("/v1/auth/google/signin", token).json["email"], Json("link1@tamiro.test"));
        QCOMPARE(elsewhere.post("/v1/auth/google/signin", {{"idToken", "forged"}}).status, 401);
        const Json stranger = elsewhere.post("/v1/auth/google/signin", {{"idToken", "dev:new-g@tamiro.test"}}).json;
        QCOMPARE(stranger["consentRequired"], Json(true));
        QCOMPARE(elsewhere.post("/v1/account/consent/terms").status, 200);
        QCOMPARE(elsewhere.get("/v1/auth/me").json["consentRequired"], Json(false));
    }

    void deletingTheAccountEndsEverything()
    {
        DevClient learner = m_server->signedIn("leaving@tamiro.test");
        const std::string id = learner.get("/v1/auth/me").json["id"];
        QCOMPARE(learner.remove("/v1/account").status, 200);
        QCOMPARE(learner.get("/v1/auth/me").status, 401);
        DevClient another = m_server->signedIn("leaving@tamiro.test");
        QVERIFY(another.get("/v1/auth/me").json["id"] != id);
    }

    void pairsTheExtensionUntilTheRequestExpires()
    {
        DevClient extension(m_server->port()), learner = m_server->signedIn("pairing@tamiro.test");
        const auto begin = [&] {
            const Json request =
                extension.post("/v1/extension-auth/requests", {{"clientName", "Tamiro for Safari"}}).json;
            return "/v1/extension-auth/requests/" + QByteArray::fromStdString(request["requestId"].get<std::string>());
        };
        const QByteArray approved = begin(), forgotten = begin();
        QCOMPARE(learner.get(approved).json["status"], Json("pending"));
        QCOMPARE(learner.post(approved + "/approve").json["status"], Json("approved"));
        QCOMPARE(m_server->signedIn("stranger@tamiro.test").get(approved).status, 404);
        m_server->setClock(QDateTime::currentDateTimeUtc().addSecs(3600).toString(Qt::ISODate).toStdString());
        QCOMPARE(learner.post(forgotten + "/approve").status, 410);
        QCOMPARE(learner.get(approved).status, 200);
    }

private:
    static Json signUpForm(const std::string &email)
    {
        return {{"email", email},         {"jlptLevel", 4},        {"nickname", nullptr},
                {"password", "abcd1234"}, {"privacyAgreed", true}, {"termsAgreed", true}};
    }
    static DevReply signIn(DevClient &client, const std::string &email, const std::string &password = {})
    {
        const bool seeded = email.starts_with("second") || email.starts_with("learner");
        return client.post("/v1/auth/login", {{"email", email},
                                              {"password", !password.empty() ? password
                                                           : seeded          ? "tamiro123"
                                                                             : "abcd1234"}});
    }
    QByteArray linkFor(const std::string &email)
    {
        QByteArray link;
        const Json mails = DevClient(m_server->port()).get("/test/mails").json["mails"];
        for (const Json &mail : mails) {
            if (mail["to"] == email)
                link = QByteArray::fromStdString(mail["link"].get<std::string>());
        }
        return link.sliced(link.indexOf("/v1/"));
    }
    void openLink(const std::string &email) { DevClient(m_server->port()).get(linkFor(email)); }
    static DevReply upload(DevClient &client, const QByteArray &picture)
    {
        const QByteArray head = "--limit\r\ncontent-disposition: form-data; name=\"file\"; filename=\"avatar.jpg\"\r\n"
                                "content-type: image/jpeg\r\n\r\n";
        return client.send("POST", "/v1/profile/avatar", "multipart/form-data; boundary=limit",
                           head + picture + "\r\n--limit--\r\n");
    }

    std::unique_ptr<DevServer> m_server;
};

QTEST_GUILESS_MAIN(AccountTest)
#include "account_test.moc"
