#include "app/data/chat/ai_archive_repository.h"

#include "api/ai_archive_client.h"
#include "api/request.h"
#include "app/data/chat/archive_scope.h"
#include "app/data/chat/local_chat_session_store.h"

#include <QUrl>

using namespace Qt::StringLiterals;

AiArchiveRepository::AiArchiveRepository(WaitForRevision waitForRevision,
                                         std::shared_ptr<AiArchiveControllerClient> client,
                                         std::shared_ptr<LocalChatSessionStore> store,
                                         std::shared_ptr<PreferenceStore> preferences, Guard isSameAccount)
    : m_waitForRevision(std::move(waitForRevision)), m_client(std::move(client)), m_store(std::move(store)),
      m_preferences(std::move(preferences)), m_receipts(m_preferences, m_store->owner()),
      m_isSameAccount(std::move(isSameAccount))
{}

void AiArchiveRepository::check(const Guard &guard) const
{
    if (!m_isSameAccount() || (guard && !guard()))
        throw std::runtime_error("Conversation operation is no longer active");
}

Task<AiArchiveInfo> AiArchiveRepository::info()
{
    check();
    const AiArchiveInfo info = co_await m_client->getAiArchiveInfo();
    check();
    co_return info;
}

void AiArchiveRepository::requireScope(const AiArchiveInfo &info) const
{
    if (!info.writesEnabled)
        throw AiArchiveUnavailable();
    if (!info.consentAccepted || !info.generation || !info.revision ||
        !hasArchiveScope(*m_preferences, m_store->owner(), *info.generation))
        throw AiArchiveConsentRequired();
}

Task<> AiArchiveRepository::acceptScope()
{
    check();
    const AiArchiveInfo info = co_await m_client->acceptAiArchiveConsent({.version = 2});
    check();
    if (!info.writesEnabled || !info.consentAccepted || !info.generation)
        throw AiArchiveConsentRequired();
    co_await rememberArchiveScope(m_preferences, m_store->owner(), *info.generation);
}

Task<AiArchiveInfo> AiArchiveRepository::waitForChange(AiArchiveInfo info, CancelToken cancel)
{
    check();
    requireScope(info);
    const AiArchiveInfo next = co_await m_waitForRevision(*info.generation, *info.revision, cancel);
    check();
    co_return next;
}

Task<AiArchiveInfo> waitForAiArchiveRevision(std::shared_ptr<HttpClient> http, QString generation, QString revision,
                                             CancelToken cancel)
{
    HttpRequest request{.target = "/v1/ai/archive/changes?generation=" + QUrl::toPercentEncoding(generation) +
                                  "&revision=" + QUrl::toPercentEncoding(revision),
                        .cancel = cancel,
                        .longPoll = true};
    const HttpReply reply = co_await http->send(std::move(request));
    if (reply.body.isEmpty())
        throw JsonFormatError("Archive change response missing");
    co_return readReply<AiArchiveInfo>(reply);
}
