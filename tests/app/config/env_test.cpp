#include "app/config/env.h"

class EnvTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void anOwnKeyAsksTheProviderOnlyWhenToldSo()
    {
        qputenv("TAMIRO_LOCAL_URL", "http://127.0.0.1:9");
        QCOMPARE(Env::openAiUrl(), "http://127.0.0.1:9/openai/v1");
        QCOMPARE(Env::claudeUrl(), "http://127.0.0.1:9/claude/v1");
        qputenv("TAMIRO_AI", "provider");
        QCOMPARE(Env::openAiUrl(), "https://api.openai.com/v1");
        QCOMPARE(Env::claudeUrl(), "https://api.anthropic.com/v1");
        QCOMPARE(Env::baseUrl(), "http://127.0.0.1:9");
    }
};

QTEST_GUILESS_MAIN(EnvTest)
#include "env_test.moc"
