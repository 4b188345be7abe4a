#include "app/data/repositories/wordbook_repository.h"
#include "api/wordbook_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/services/api_failure.h"
#include "l10n/texts.h"

constinit const Provider<std::shared_ptr<WordbookRepository>> wordbookRepositoryProvider{[](Ref ref) {
    return std::make_shared<WordbookRepository>(*ref.watch(tamiroApiProvider), currentLanguage(ref), Changes(ref));
}};

WordbookRepository::WordbookRepository(const TamiroApiClient &api, CurrentLanguage language, Changes changes)
    : m_wordbooks(api.wordbookController()), m_language(std::move(language)), m_changes(std::move(changes))
{}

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

static auto tellOfWordbook(WordbookChange::What what)
{
    return [what](const Changes &changes, const WordbookResponse &wordbook) {
        changes.tell(wordbookChangesProvider, {what, wordbook.id, wordbook});
    };
}

static auto tellOfWords(WordbookChange::What what, const QString &id, const QStringList &wordIds)
{
    return [=](const Changes &changes, const auto &...) {
        changes.tell(wordbookChangesProvider, {.what = what, .id = id, .wordIds = wordIds});
    };
}

Task<WordbookResponse> WordbookRepository::create(CreateWordbookRequest wordbook) const
{
    return m_changes.onceAgreed(m_wordbooks->create1(std::move(wordbook)), tellOfWordbook(WordbookChange::Added));
}

Task<WordbookResponse> WordbookRepository::update(const QString &id, UpdateWordbookRequest changes) const
{
    return m_changes.onceAgreed(m_wordbooks->update2(std::move(changes), id), tellOfWordbook(WordbookChange::Edited));
}

Task<bool> WordbookRepository::remove(const QString &id) const
{
    return m_changes.onceAgreed(unlessGone(m_wordbooks->delete1(id)), [id](const Changes &changes, bool) {
        changes.tell(wordbookChangesProvider, {WordbookChange::Deleted, id});
    });
}

Task<WordbookItemResponse> WordbookRepository::addWord(const QString &id, const QString &wordId) const
{
    return m_changes.onceAgreed(m_wordbooks->addWord({.wordId = wordId}, id),
                                tellOfWords(WordbookChange::Filled, id, {wordId}));
}

static Task<int> numberAdded(Task<AddWordsResponse> reply) { co_return (co_await reply).added; }
Task<int> WordbookRepository::addWords(const QString &id, QList<QString> wordIds) const
{
    return m_changes.onceAgreed(numberAdded(m_wordbooks->addWords({.wordIds = wordIds}, id)),
                                tellOfWords(WordbookChange::Filled, id, wordIds));
}

Task<> WordbookRepository::removeWord(const QString &id, const QString &wordId) const
{
    return m_changes.onceAgreed(m_wordbooks->removeWord(id, wordId),
                                tellOfWords(WordbookChange::Emptied, id, {wordId}));
}

static auto tellOfSubscription(const QString &id)
{
    return [id](const Changes &changes, const auto &...) {
        changes.tell(sourceChangesProvider, {SourceChange::Subscriptions, id});
    };
}

Task<SubscriptionResponse> WordbookRepository::subscribe(const QString &id) const
{
    return m_changes.onceAgreed(m_wordbooks->subscribe(id), tellOfSubscription(id));
}

Task<> WordbookRepository::unsubscribe(const QString &id) const
{
    return m_changes.onceAgreed(m_wordbooks->unsubscribe(id), tellOfSubscription(id));
}

Task<WordbookResponse> WordbookRepository::copy(const QString &id, std::optional<QString> description,
                                                const QString &name) const
{
    return m_changes.onceAgreed(m_wordbooks->copy({.description = std::move(description), .name = name}, id),
                                [](const Changes &changes, const WordbookResponse &copy) {
                                    changes.tell(wordbookChangesProvider, {WordbookChange::Added, copy.id, copy});
                                    changes.tell(wordChangesProvider, {WordChange::Many}); // its words came along
                                });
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
