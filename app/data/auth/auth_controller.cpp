#include "app/data/auth/auth_controller.h"

#include "api/tamiro_api_client.h"
#include "app/config/env.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/account_deletion.h"
#include "app/data/auth/auth_repository.h"
#include "app/data/auth/sign_out_steps.h"
#include "app/data/local/error_log.h"
#include "app/data/local/stores.h"
#include "app/data/services/http_factory.h"
#include "platform/async/ended.h"
#include "platform/async/last_writes.h"
#include "platform/async/time_limit.h"

#include <QDeadlineTimer>

static Task<std::exception_ptr> failureOf(Task<> step)
{
    try {
        co_await step;
    } catch (...) {
        co_return std::current_exception();
    }
    co_return nullptr;
}

static constexpr auto patience = std::chrono::seconds(5); // with a silent server
static constexpr auto leastPatience = std::chrono::seconds(1);

// From the moment in which somebody asks to sign out until nothing of them is left: whose data is to be cleared. While
// it is there, the session that the secure store may still have is nobody's.
static const auto leavingKey = QStringLiteral("user_signing_out");

static Task<> run(SignOutStep step, QString userId) { co_await step(userId); }

// Each of them, whatever becomes of the others.
static Task<> runAll(QList<SignOutStep> steps, QString userId)
{
    std::exception_ptr failure;
    for (const SignOutStep &step : steps) {
        const std::exception_ptr next = co_await failureOf(run(step, userId));
        failure = failure ? failure : next;
    }
    if (failure)
        std::rethrow_exception(failure);
}

Task<> AuthController::boot()
{
    if (const auto userId = preferences()->read<QString>(leavingKey)) {
        m_signingOut.emplace();
        setState(AuthState::Unauthenticated); // the key service may take its time
        co_await failureOf(leave(*userId));
    } else {
        co_await restore();
    }
    if (!state().isServerUnreachable()) {
        for (const QString &userId : accountsBeingDeleted(*preferences()))
            ended(forgetAccount(userId)).detach();
    }
    if (const auto details = Env::devAutoLogin(); details && !state().isAuthenticated())
        co_await failureOf(signIn(details->email, details->password));
}

// A silent server must not hold up the user; when it answers after all, the session is there again.
Task<> AuthController::restore()
{
    co_await failureOf(withTimeLimit(loadSession(), patience));
    if (state().isUnknown())
        setState(AuthState::serverUnreachable());
}

Task<> AuthController::loadSession()
{
    const int session = cookieJar()->session(), signIns = m_signIns;
    for (int attempt = 1; attempt <= 3; ++attempt) {
        std::optional<AuthUserResponse> user;
        try {
            user = co_await repository()->me();
        } catch (const std::exception &) {
            // the next attempt may fare better
        }
        // Somebody may have signed in or out meanwhile; the answer is about the user before.
        if (cookieJar()->session() != session || m_signIns != signIns)
            co_return;
        if (user) {
            show(*user);
            co_return;
        }
        if (state().form() == AuthState::Unauthenticated)
            co_return;
    }
    if (!state().isAuthenticated())
        setState(AuthState::serverUnreachable());
}

Task<> AuthController::signIn(QString email, QString password)
{
    co_await beginSignIn();
    enter(co_await repository()->login(email, password));
}

Task<> AuthController::signInWithGoogle(QString idToken)
{
    co_await beginSignIn();
    enter(co_await repository()->googleSignIn(idToken));
}

Task<> AuthController::signInWithApple(AppleAuthorizationCode code, AppleIdentityToken token)
{
    co_await beginSignIn();
    enter(co_await repository()->appleSignIn(token, code));
}

Task<> AuthController::recordRequiredConsent()
{
    const int session = cookieJar()->session();
    co_await ref.read(tamiroApiProvider)->accountController()->consentTerms();
    const AuthUserResponse user = co_await repository()->me();
    if (cookieJar()->session() == session)
        setState(AuthState(user));
}

Task<> AuthController::signOut()
{
    if (m_signingOut)
        co_return;
    m_signingOut.emplace();
    // Now: when the session turns out to have expired, the state forgets the user before this ends.
    const QString userId = state().userId();
    const auto marked = preferences()->write(leavingKey, userId);
    const auto leaveTaken = takeLeave();
    endBeforeExit(leaveTaken);
    co_await ended(marked, leaveTaken);
    co_await leave(userId);
}

// Also without the backend, the user is signed out here.
Task<> AuthController::takeLeave()
{
    const QDeadlineTimer end(patience);
    m_isWritingLast = true;
    co_await failureOf(withTimeLimit(writeLast(), patience));
    m_isWritingLast = false;

    const auto left = std::chrono::ceil<std::chrono::milliseconds>(end.remainingTimeAsDuration());
    co_await failureOf(withTimeLimit(repository()->logout(), std::max<std::chrono::milliseconds>(left, leastPatience)));
}

Task<> AuthController::leave(QString userId)
{
    const std::exception_ptr failure = co_await failureOf(clear(userId));
    setState(AuthState::Unauthenticated);
    std::exchange(m_signingOut, std::nullopt)->complete();
    if (failure)
        std::rethrow_exception(failure);
}

Task<> AuthController::clear(QString userId)
{
    cookieJar()->startSession();
    const auto cookies = cookieJar()->deleteAll();
    const auto data = runAll(ref.read(signOutStepsProvider), userId);
    co_await ended(cookies, data);
    cookies.result();
    data.result();
    co_await preferences()->remove(leavingKey);
}

Task<> AuthController::deleteAccount()
{
    const SameUser user(ref.container());
    co_await ended(markAccount(preferences(), user.id(), true));
    const auto deletion = deleteAtBackend(ref, user);
    co_await ended(deletion);
    if (deletion.failure()) {
        co_await ended(markAccount(preferences(), user.id(), false));
        deletion.result();
    }
    if (const auto failure = co_await failureOf(forgetAccount(user.id())))
        ref.read(errorLogProvider)->record(failure).detach(); // the user can do nothing about it
}

// What fails is tried again at the next start.
Task<> AuthController::forgetAccount(QString userId)
{
    const bool isHere = state().userId() == userId && !m_signingOut;
    if (isHere) {
        m_signingOut.emplace();
        co_await ended(preferences()->write(leavingKey, userId));
    }
    const auto forgotten = runAll(ref.read(accountDeletionStepsProvider) + ref.read(signOutStepsProvider), userId);
    co_await ended(forgotten);
    if (!forgotten.failure())
        co_await ended(markAccount(preferences(), userId, false));
    if (isHere)
        co_await leave(userId);
    forgotten.result();
}

Task<> AuthController::writeLast()
{
    co_await failureOf(m_lastWork());
    co_await m_lastWrites();
}

AuthState AuthController::onExpired()
{
    // With nobody signed in there is no session to end; a sign-in that is under way must not be lost.
    if (state().isAuthenticated()) {
        cookieJar()->startSession();
        const bool isExpected = m_signingOut || accountsBeingDeleted(*preferences()).contains(state().userId());
        setState(isExpected ? AuthState(AuthState::Unauthenticated) : AuthState::sessionEnded());
    } else if (!state().isSessionEnded()) {
        setState(AuthState::Unauthenticated);
    }
    return state();
}

// Only once there is an answer: until then the old session, if any, goes on.
void AuthController::enter(AuthUserResponse user)
{
    cookieJar()->startSession();
    show(std::move(user));
}

void AuthController::show(AuthUserResponse user)
{
    if (user.id != state().userId()) // a deletion that was cut off hasn't happened
        markAccount(preferences(), user.id, false).detach();
    setState(AuthState(std::move(user)));
}

Task<> AuthController::beginSignIn()
{
    ++m_signIns;
    if (m_signingOut)
        co_await m_signingOut->task();
    const auto userId = preferences()->read<QString>(leavingKey);
    // What still can't be cleared is left alone from now on, for it may be this user's again. The old session is not.
    if (userId && co_await failureOf(clear(*userId)))
        co_await ended(preferences()->write(leavingKey, QString()));
}

std::shared_ptr<AuthRepository> AuthController::repository() const { return ref.read(authRepositoryProvider); }

std::shared_ptr<CookieJar> AuthController::cookieJar() const { return ref.read(httpStackProvider).cookieJar; }

std::shared_ptr<PreferenceStore> AuthController::preferences() const { return ref.read(preferenceStoreProvider); }

constinit const NotifierProvider<AuthController> authControllerProvider{};

constinit const Provider<QString> currentUserIdProvider{
    [](Ref ref) { return ref.watch(authControllerProvider, &AuthState::userId); }};

bool isStillSignedIn(const QPointer<ProviderContainer> &container, const QString &userId)
{
    return container && !userId.isEmpty() && container->read(currentUserIdProvider) == userId &&
           !container->notifier(authControllerProvider).isSigningOut();
}

constinit const Provider<bool> googleAuthAvailableProvider{[](Ref) { return Env::isProd(); }};

constinit const Provider<bool> appleAuthAvailableProvider{[](Ref) { return Env::isProd(); }};
