#pragma once
#include "app/data/auth/auth_state.h"
#include "app/data/auth/departed_users.h"
#include "app/data/auth/user_work.h"
#include "platform/async/turns.h"
#include "platform/state/provider.h"

class AuthRepository;
class CookieJar;
class PreferenceStore;

// Holds who is signed in. Failures reach the caller, unless said otherwise, and leave the state as it was.
class AuthController : public Notifier<AuthState>
{
    Q_OBJECT
public:
    AuthState build() override { return AuthState::AuthUnknown; }

    // Restores the session at the start, or ends a sign-out that the end of the program has cut off. Never fails, and
    // never leaves the state unknown.
    Task<> boot();
    // The same when the user tries again. Never fails.
    Task<> restore();
    // Asks the backend who is signed in: at the start, when it could not be reached then, and after a change of the
    // user's record. Never fails. A sign-in begun meanwhile wins.
    Task<> loadSession();

    Task<> signIn(QString email, QString password);
    Task<> signInWithGoogle(QString idToken);
    Task<> signInWithApple(AppleAuthorizationCode code, AppleIdentityToken token);
    // Tells the backend that the user agrees to the terms.
    Task<> recordRequiredConsent();

    // Always ends signed out, also when the program ends before; fails afterwards when something of the user could not
    // be cleared. A call while another one runs does nothing.
    Task<> signOut();
    // The same if `mayClear` says yes. When the program ends before it has, the next start finds nobody signed in, and
    // all that the user has here still there.
    Task<> signOut(std::function<Task<bool>()> mayClear);
    // Signs out for good, with all that this machine has of the user. Fails when the account is, or may be, still
    // there.
    Task<> deleteAccount();
    // A sign-out begins with these two. The first ends what the user still has going on here, so that the second has
    // all of the user's last words to bring to the backend. Each ends at once when there is nothing to do. Then all
    // work for the user is over (user_work.h).
    void setLastWork(std::function<Task<>()> lastWork) { m_lastWork = std::move(lastWork); }
    void setLastWrites(std::function<Task<>()> lastWrites) { m_lastWrites = std::move(lastWrites); }
    int signIns() const { return m_signIns; } // begun so far
    // The backend has ended the session.
    AuthState onExpired();

protected:
    // Whoever hears of it finds the work for the user before over.
    void setState(AuthState next);

private:
    void endWork() const;
    Task<> beginSignIn();
    Task<> takeLeave();
    Task<> writeLast();
    Task<> leave(QString userId, Departure departure);
    Task<> clear();
    Task<> clearSession();
    Task<> clearUser(QString userId, Departure departure);
    Task<> clearUsers();
    void endDeletion(const QString &presentUserId);
    void enter(AuthUserResponse user);
    void show(AuthUserResponse user);
    std::shared_ptr<AuthRepository> repository() const;
    std::shared_ptr<CookieJar> cookieJar() const;
    std::shared_ptr<PreferenceStore> preferences() const;

    std::optional<Completer<>> m_signingOut;
    std::function<Task<>()> m_lastWork = [] { return Task<>::ready(); };
    std::function<Task<>()> m_lastWrites = [] { return Task<>::ready(); };
    int m_signIns = 0;
    Turns m_clearings; // of what users have left
};

extern const NotifierProvider<AuthController> authControllerProvider;
// Empty while nobody is signed in. Whatever belongs to a user watches it.
extern const Provider<QString> currentUserIdProvider;
extern const Provider<bool> googleAuthAvailableProvider;
extern const Provider<bool> appleAuthAvailableProvider;
