#include "app/ui/assistant/screen/conversation_place.h"

#include "app/data/chat/chat_repository.h"
#include "app/data/chat/local_chat_session_store.h"
#include "app/domain/clock.h"
#include "app/routing/router.h"
#include "app/ui/assistant/bubble/reply_status.h"
#include "app/ui/assistant/view_model/assistant_turn_rows.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"

using namespace Qt::StringLiterals;

// A hand-off's way while it is wanted: not once its place has gone or there is a newer one.
struct ConversationPlace::Run
{
    QPointer<ConversationPlace> place;
    QPointer<ProviderContainer> container;
    int generation;

    bool isWanted() const { return place && container && place->m_generation == generation; }
};

static Task<QList<ChatSessionMeta>> sessionsAbout(std::shared_ptr<ChatSessionStore> store, ChatScope scope)
{
    QList<ChatSessionMeta> sessions = co_await store->sessionIndex();
    sessions.removeIf([&](const ChatSessionMeta &session) {
        return session.scopeKind != kindOf(scope) || session.entityId != sessionEntityIdFor(scope);
    });
    co_return sessions;
}

// Leaves those that hold something. The session key of one that doesn't; empty when there is none.
static QString takeUnused(QList<ChatSessionMeta> &sessions)
{
    const auto unused = std::ranges::find(sessions, 0, &ChatSessionMeta::messageCount);
    const QString key = unused == sessions.end() ? QString() : unused->key;
    sessions.removeIf([](const ChatSessionMeta &session) { return session.messageCount == 0; });
    return key;
}

static bool isUnused(const AssistantState &conversation)
{
    return conversation.isIdle() && conversation.visible.isEmpty() && conversation.queued.isEmpty();
}

static bool isAboutTheSame(const ChatScope &one, const ChatScope &other)
{
    return kindOf(one) == kindOf(other) && sessionEntityIdFor(one) == sessionEntityIdFor(other);
}

// The session key of the chosen one; empty for a new one.
static Task<std::optional<QString>> askWhich(std::shared_ptr<Overlays> overlays, QList<ChatSessionMeta> sessions)
{
    const QVariant answer = co_await overlays->showTamiroBottomSheet(
        {qmlType(u"Tamiro.Assistant"_s, u"ConversationPicker"_s),
         {{u"conversations"_s, QVariant::fromValue(conversationEntries(sessions))}}},
        true);
    co_return answer.isValid() ? std::optional(answer.toString()) : std::nullopt;
}

Task<> ConversationPlace::lead(Run run, AssistantHandoff handoff, bool fresh)
{
    const ChatScope scope = co_await run.container->read(chatRepositoryProvider)->resolveScope(handoff.scope);
    if (!run.isWanted())
        co_return;
    co_await run.container->future(assistantViewModelProvider);
    if (!run.isWanted())
        co_return;

    QList<ChatSessionMeta> sessions;
    if (!fresh)
        sessions = co_await sessionsAbout(run.container->read(chatSessionStoreProvider), scope);
    if (!run.isWanted())
        co_return;
    const bool isQuiz = kindOf(scope) == ChatScopeKind::quiz; // a quiz has one conversation
    QString key = isQuiz ? sessions.value(0, {.key = sessionKeyFor(scope)}).key : QString();
    const auto open = run.container->read(assistantViewModelProvider).value;
    if (!isQuiz && !fresh && open && isAboutTheSame(open->scope, scope) && isUnused(*open))
        key = open->sessionKey;
    const QString unused = takeUnused(sessions);
    if (key.isEmpty() && !sessions.isEmpty()) {
        const auto chosen = co_await askWhich(run.container->read(overlaysProvider), sessions);
        if (!run.isWanted())
            co_return;
        if (!chosen) {
            Q_EMIT run.place->dismissed();
            co_return;
        }
        key = *chosen;
    }
    if (key.isEmpty())
        key = unused;
    if (key.isEmpty())
        key = newSessionKeyFor(scope, run.container->read(clockProvider)());
    if (handoff.question)
        run.place->suggest(key, *handoff.question);
    run.place->found(scope, key);
}

Task<> ConversationPlace::leadOrFail(Run run, AssistantHandoff handoff, bool fresh)
{
    const auto leading = lead(run, std::move(handoff), fresh);
    co_await ended(leading);
    if (!run.isWanted())
        co_return;
    run.place->m_isFollowing = false;
    if (leading.failure())
        run.place->failed(leading.failure());
}

void ConversationPlace::follow(const AssistantHandoff &handoff, bool fresh)
{
    m_isFollowing = true;
    leadOrFail({this, m_container, ++m_generation}, handoff, fresh).detach();
}

MessageDraft *ConversationPlace::draftOf(const QString &sessionKey) const
{
    return &container().read(messageDraftsProvider)->of(sessionKey);
}

void ConversationPlace::suggest(const QString &sessionKey, const QString &question)
{
    draftOf(sessionKey)->suggest(question);
    Q_EMIT questionArrived();
}

QString ConversationPlace::sendBlocked() const
{
    return sendBlockedText(container().read(assistantGateProvider), container().read(aiChatSettingsProvider).provider);
}

// The tab

void TabConversation::componentComplete()
{
    m_handoffs = container().listen(assistantPrefillProvider, [this](const auto &, const auto &handoff) {
        if (handoff)
            takeHandoff();
    });
    connect(container().read(routerProvider).get(), &Router::tabEntered, this, [this](Tab::Value tab) {
        if (tab == Tab::Assistant)
            enter();
    });
    QMetaObject::invokeMethod(this, &TabConversation::takeHandoff, Qt::QueuedConnection);
}

void TabConversation::takeHandoff()
{
    if (const auto handoff = container().notifier(assistantPrefillProvider).take())
        follow(*handoff);
}

void TabConversation::setInSight(bool isInSight)
{
    if (std::exchange(m_isInSight, isInSight) && !isInSight)
        m_left = container().read(assistantViewModelProvider).value;
    QMetaObject::invokeMethod(this, &TabConversation::openAwaitedUnlessWriting, Qt::QueuedConnection);
}

void TabConversation::enter()
{
    Q_EMIT entered();
    const auto left = std::exchange(m_left, {});
    if (isFollowing() || container().read(assistantPrefillProvider))
        return;
    auto &assistant = container().notifier(assistantViewModelProvider);
    const auto shown = container().read(assistantViewModelProvider).value;
    if (m_awaited && shown && shown->sessionKey == m_awaited->from)
        return openAwaited();
    const auto own = left ? left : shown;
    if (!own || draftOf(own->sessionKey)->isEmpty())
        assistant.resumeLastConversation();
    else if (shown && shown->isIdle()) // sheets have had others open since; a reply there is not taken away
        assistant.openSession(own->scope, own->sessionKey);
}

void TabConversation::found(const ChatScope &scope, const QString &sessionKey)
{
    const auto shown = container().read(assistantViewModelProvider).value;
    m_awaited.reset();
    if (shown && !shown->isIdle() && shown->sessionKey != sessionKey)
        return await(scope, sessionKey, shown->sessionKey);
    container().notifier(assistantViewModelProvider).openSession(scope, sessionKey);
    Q_EMIT entered();
}

void TabConversation::await(const ChatScope &scope, const QString &sessionKey, const QString &from)
{
    container().read(overlaysProvider)->showTamiroNotice(textOf("assistant.opensAfterReply"));
    const auto look = [this](const auto &, const auto &) {
        QMetaObject::invokeMethod(this, &TabConversation::openAwaitedUnlessWriting, Qt::QueuedConnection);
    };
    m_awaited = {scope, sessionKey, from, container().listen(assistantViewModelProvider, look)};
}

void TabConversation::openAwaited()
{
    const auto shown = container().read(assistantViewModelProvider).value;
    if (!m_awaited || !shown || !shown->isIdle())
        return;
    const Awaited awaited = *std::exchange(m_awaited, {});
    if (shown->sessionKey == awaited.from) // no sheet has led elsewhere since
        found(awaited.scope, awaited.sessionKey);
}

void TabConversation::openAwaitedUnlessWriting()
{
    if (m_awaited && m_isInSight && !m_isComposing && !draftOf(m_awaited->from)->isBegun())
        openAwaited();
}

void TabConversation::failed(std::exception_ptr)
{
    container().read(overlaysProvider)->showTamiroNotice(textOf("common.loadFailed"), TamiroNoticeVariant::Warning);
}

// The learner is reading a reply that arrives: nothing may take it away, now or later.
bool TabConversation::mayTurnAway() const
{
    const auto conversation = container().read(assistantViewModelProvider).value;
    const bool isIdle = !conversation || conversation->isIdle();
    if (!isIdle)
        container().read(overlaysProvider)->showTamiroNotice(textOf("aiSetup.busyChat"));
    return isIdle;
}

// A new one, or the one that the learner has begun to write in.
void TabConversation::startGeneral()
{
    const auto conversation = container().read(assistantViewModelProvider).value;
    const bool isNew = conversation && kindOf(conversation->scope) == ChatScopeKind::general && isUnused(*conversation);
    if (isNew || !mayTurnAway())
        return;
    const auto stored = container().read(storedConversationsProvider).value;
    const QString begun = stored ? stored->begunGeneral() : QString();
    found(generalScope(),
          begun.isEmpty() ? newSessionKeyFor(generalScope(), container().read(clockProvider)()) : begun);
}

void TabConversation::startAgain(const QVariant &reply)
{
    if (!mayTurnAway())
        return;
    const auto conversation = container().read(assistantViewModelProvider).value;
    const ChatScope scope = conversation ? conversation->scope : generalScope();
    const QString key = newSessionKeyFor(scope, container().read(clockProvider)());
    const auto row = reply.value<AssistantRow>();
    const bool isRefusedForFiles = row.message->errorCode == engineFailureCode(InferFailure::attachmentRejected);
    draftOf(key)->writeAgain(row.askedInQml(), !isRefusedForFiles);
    Q_EMIT questionArrived();
    found(scope, key);
}

void TabConversation::open(const QString &sessionKey)
{
    const auto index = container().read(storedConversationsProvider).value;
    const auto sessions = index ? index->sessions : QList<ChatSessionMeta>();
    const auto session = std::ranges::find(sessions, sessionKey, &ChatSessionMeta::key);
    if (session != sessions.end() && mayTurnAway())
        found(scopeForSessionMeta(*session), sessionKey);
}

// A sheet

void SheetConversation::componentComplete()
{
    m_conversation = container().listen(
        assistantViewModelProvider, [this](const Conversation &, const Conversation &now) { followConversation(now); });
}

void SheetConversation::bind()
{
    m_failure = nullptr;
    if (container().read(assistantViewModelProvider).failure)
        container().invalidate(assistantViewModelProvider);
    Q_EMIT changed();
    follow({.question = m_question.trimmed().isEmpty() ? std::nullopt : std::optional(m_question),
            .scope = m_scope.value<ChatScope>()},
           m_fresh);
}

QVariant SheetConversation::binding() const
{
    const auto conversation = container().read(assistantViewModelProvider);
    AsyncState state;
    state.failure = Failure(m_failure ? m_failure : conversation.failure);
    state.loading = !state.hasFailure();
    return QVariant::fromValue(state);
}

void SheetConversation::found(const ChatScope &scope, const QString &sessionKey)
{
    m_target = scope;
    m_sessionKey = sessionKey;
    followConversation(container().read(assistantViewModelProvider));
}

void SheetConversation::failed(std::exception_ptr failure)
{
    m_failure = failure;
    Q_EMIT changed();
}

bool SheetConversation::shows(const Conversation &conversation) const
{
    if (!m_target || !conversation.value || conversation.failure || conversation.value->sessionKey != m_sessionKey)
        return false;
    const AssistantState &state = *conversation.value;
    return state.scope == m_target || (!state.isIdle() && isAboutTheSame(state.scope, m_target));
}

void SheetConversation::followConversation(const Conversation &conversation)
{
    const bool isReady = shows(conversation);
    if (std::exchange(m_isReady, isReady) != isReady || !isReady)
        Q_EMIT changed();
    const bool isElsewhere = m_target && conversation.value && !conversation.failure && conversation.value->isIdle() &&
                             (conversation.value->sessionKey != m_sessionKey || conversation.value->scope != m_target);
    if (isElsewhere) // once whoever changes it has finished
        QMetaObject::invokeMethod(this, &SheetConversation::comeBack, Qt::QueuedConnection);
}

void SheetConversation::comeBack()
{
    container().notifier(assistantViewModelProvider).openSession(m_target, m_sessionKey);
}
