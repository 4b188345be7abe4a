#include "app/config/env.h"

#include <stdexcept>

AppFlavor AppFlavor::named(const QByteArray &name)
{
    if (name == "local")
        return {local, qEnvironmentVariable("TAMIRO_LOCAL_URL", u"http://127.0.0.1:8080"_s).toUtf8()};
    if (name == "stg")
        return {stg, TAMIRO_STG_URL};
    if (name == "prd")
        return {prd, TAMIRO_PRD_URL};
    throw std::logic_error("TAMIRO_DESKTOP_FLAVOR must be local, stg or prd");
}

AppFlavor Env::resolveFlavor() { return AppFlavor::named(TAMIRO_DESKTOP_FLAVOR); }

QString Env::flavorName() { return QStringLiteral(TAMIRO_DESKTOP_FLAVOR); }

QByteArray Env::baseUrl() { return resolveFlavor().baseUrl; }

bool Env::isProd() { return resolveFlavor().name == AppFlavor::prd; }

QString Env::webSite()
{
    const AppFlavor flavor = resolveFlavor(); // the local server has pages of its own
    return flavor.name == AppFlavor::local ? QString::fromLatin1(flavor.baseUrl) : QStringLiteral(TAMIRO_WEB_URL);
}

// The development server plays both providers, unless somebody wants to use their own key.
static QByteArray providerUrl(const char *localPath, const char *address)
{
    const AppFlavor flavor = Env::resolveFlavor();
    const bool isPlayed = flavor.name == AppFlavor::local && qgetenv("TAMIRO_AI") != "provider";
    return isPlayed ? flavor.baseUrl + localPath : QByteArray(address);
}

QByteArray Env::openAiUrl() { return providerUrl("/openai/v1", "https://api.openai.com/v1"); }

QByteArray Env::claudeUrl() { return providerUrl("/claude/v1", "https://api.anthropic.com/v1"); }

std::optional<SignInDetails> Env::devAutoLogin()
{
    const QString details = qEnvironmentVariable("TAMIRO_DEV_LOGIN");
    const qsizetype colon = details.indexOf(u':');
    if (resolveFlavor().name != AppFlavor::local || colon < 0)
        return {};
    return SignInDetails{details.left(colon), details.mid(colon + 1)};
}
