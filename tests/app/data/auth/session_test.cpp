#include "api/profile_client.h"
#include "api/tamiro_api_client.h"
#include "app/config/app_version.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_controller.h"
#include "app/data/local/stores.h"
#include "platform/async/wait_for.h"
#include "platform/http/http_client.h"
#include "tests/support/dev_server.h"

#include <QTest>

// A learner's session with the development server, from the first sign-in to its end.
class SessionTest : public QObject
{
    Q_OBJECT
    const std::shared_ptr<SecureStore> secrets = std::make_shared<MemorySecureStore>();
    const std::shared_ptr<PreferenceStore> preferences = std::make_shared<PreferenceStore>();

    std::unique_ptr<ProviderContainer> start() const
    {
        return std::make_unique<ProviderContainer>(std::vector<ProviderOverride>{
            overrideWith(appVersionProvider, [](Ref) { return u"1.0.0"_s; }),
            overrideWith(secureStoreProvider, [this](Ref) { return secrets; }),
            overrideWith(preferenceStoreProvider, [this](Ref) { return preferences; }),
        });
    }

private Q_SLOTS:
    void aSessionIsKeptRenewedAndEnded()
    {
        DevServer server;
        qputenv("TAMIRO_LOCAL_URL", server.url().toUtf8());
        auto program = start();
        waitFor(program->notifier(authControllerProvider).signIn(u"learner@tamiro.test"_s, u"tamiro123"_s));
        const QString userId = program->read(currentUserIdProvider);
        QVERIFY(!userId.isEmpty());

        program = start(); // the next day
        waitFor(program->notifier(authControllerProvider).boot());
        QCOMPARE(program->read(currentUserIdProvider), userId);

        server.expireSessions();
        server.forget();
        server.hold("/v1/auth/refresh");
        const auto profile = program->read(tamiroApiProvider)->profileController();
        const QList replies{profile->getV1Profile(), profile->getV1Profile(), profile->getV1Profile()};
        QTRY_COMPARE(server.received("/v1/profile").size(), 3u);
        QTRY_COMPARE(server.received("/v1/auth/refresh").size(), 1u);
        server.release();
        for (const auto &reply : replies)
            QVERIFY(waitFor(reply).nickname);
        QCOMPARE(server.received("/v1/auth/refresh").size(), 1u);
        QCOMPARE(server.received("/v1/profile").size(), 6u);

        server.endSessions();
        QVERIFY_THROWS_EXCEPTION(HttpFailure, waitFor(profile->getV1Profile()));
        QCOMPARE(program->read(authControllerProvider).form(), AuthState::Unauthenticated);

        program = start();
        waitFor(program->notifier(authControllerProvider).boot());
        QCOMPARE(program->read(authControllerProvider).form(), AuthState::Unauthenticated);
    }
};

QTEST_GUILESS_MAIN(SessionTest)
#include "session_test.moc"
