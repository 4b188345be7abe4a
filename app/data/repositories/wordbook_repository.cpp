#include "app/data/repositories/wordbook_repository.h"
#include "api/wordbook_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/services/api_failure.h"
#include "l10n/texts.h"

constinit const Provider<std::shared_ptr<WordbookRepository>> wordbookRepositoryProvider{[](Ref ref) {
    return std::make_shared<WordbookRepository>(*ref.watch(tamiroApiProvider), currentLanguage(ref));
}};

WordbookRepository::WordbookRepository(const TamiroApiClient &api, CurrentLanguage language)
    : m_wordbooks(api.wordbookController()), m_language(std::move(language))
{
}

Task<WordbookListResponse> WordbookRepository::owned() const { return m_wordbooks->list1(); }

Task<WordbookListResponse> WordbookRepository::subscribed() const { return m_wordbooks->subscribed(); }

Task<SharedWordbookListResponse> WordbookRepository::shared() const { return m_wordbooks->shared(); }

Task<WordbookResponse> WordbookRepository::get(const QString &id) const { return m_wordbooks->get2(id); }

Task<WordListResponse> WordbookRepository::words(const QString &id, Page page) const
{
    return m_wordbooks->getWords(id, {.limit = page.limit, .offset = page.offset, .locale = m_language()});
}

Task<WordbookListResponse> WordbookRepository::forWord(const QString &wordId) const
{
    return m_wordbooks->forWord(wordId);
}

Task<WordbookResponse> WordbookRepository::create(CreateWordbookRequest wordbook) const
{
    return m_wordbooks->create1(std::move(wordbook));
}

Task<WordbookResponse> WordbookRepository::update(const QString &id, UpdateWordbookRequest changes) const
{
    return m_wordbooks->update2(std::move(changes), id);
}

Task<> WordbookRepository::remove(const QString &id) const { return m_wordbooks->delete1(id); }

Task<WordbookItemResponse> WordbookRepository::addWord(const QString &id, const QString &wordId) const
{
    return m_wordbooks->addWord({.wordId = wordId}, id);
}

static Task<int> numberAdded(Task<AddWordsResponse> reply) { co_return (co_await reply).added; }
Task<int> WordbookRepository::addWords(const QString &id, QList<QString> wordIds) const
{
    return numberAdded(m_wordbooks->addWords({.wordIds = std::move(wordIds)}, id));
}

Task<> WordbookRepository::removeWord(const QString &id, const QString &wordId) const
{
    return m_wordbooks->removeWord(id, wordId);
}

Task<SubscriptionResponse> WordbookRepository::subscribe(const QString &id) const
{
    return m_wordbooks->subscribe(id);
}

Task<> WordbookRepository::unsubscribe(const QString &id) const { return m_wordbooks->unsubscribe(id); }

Task<WordbookResponse> WordbookRepository::copy(const QString &id, std::optional<QString> description,
                                                const QString &name) const
{
    return m_wordbooks->copy({.description = std::move(description), .name = name}, id);
}

Task<> WordbookRepository::report(const QString &id, const QString &reason) const
{
    return m_wordbooks->report({.reason = reason}, id);
}

QString wordbookErrorMessage(const std::exception_ptr &failure, const QString &fallback)
{
    const auto said = apiFailureOf(failure);
    const bool isTaken = said && said->statusCode == 409 && said->code == QStringLiteral("DUPLICATE_WORDBOOK");
    return isTaken ? textOf("wordbooks.duplicateWordbook") : fallback;
}

bool isWordbookGoneError(const std::exception_ptr &failure)
{
    const auto said = apiFailureOf(failure);
    return said && said->statusCode == 404;
}
