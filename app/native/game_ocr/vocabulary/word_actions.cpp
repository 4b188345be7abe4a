#include "app/data/game/game_failure_code.h"
#include "app/data/local/locale_controller.h"
#include "app/native/game_ocr/vocabulary/game_vocabulary_controller.h"

Reply GameVocabularyController::loadBooks()
{
    if (!userWork().goesOn() || state().snapshot.bookStatus == GameBookStatus::loading)
        return Task<>::ready();
    m_loadingBooks.cancel();
    m_loadingBooks = CancelToken();
    return loadOwnBooks(userWork().until(m_loadingBooks));
}

static QList<GameVocabularyBook> shownBooks(const QList<WordbookResponse> &own)
{
    static constexpr qsizetype mostBooks = 200, longestName = 200;
    QList<GameVocabularyBook> books;
    QSet<QString> known;
    for (const WordbookResponse &book : own) {
        if (books.size() < mostBooks && !known.contains(book.id))
            books.append({book.id, boundedText(book.name, longestName)});
        known.insert(book.id);
    }
    return books;
}

static bool holds(const QList<GameVocabularyBook> &books, const QString &id)
{
    return std::ranges::any_of(books, [&](const GameVocabularyBook &book) { return book.id == id; });
}

Task<> GameVocabularyController::loadOwnBooks(UserWork work)
{
    change([](GameVocabularySnapshot &next) { next.bookStatus = GameBookStatus::loading; });
    std::optional<QList<GameVocabularyBook>> books;
    try {
        const auto repository = ref.read(gameDictionaryRepositoryProvider);
        books = shownBooks(co_await repository->ownedBooks(work));
    } catch (const std::exception &) {
        // said below
    }
    if (!work.goesOn())
        co_return;
    change([&](GameVocabularySnapshot &next) {
        if (!books) {
            next.bookStatus = GameBookStatus::error;
            return;
        }
        next.books = *books;
        if (!holds(*books, next.bookId))
            next.bookId = books->size() == 1 ? books->first().id : QString();
        next.bookStatus = books->isEmpty() ? GameBookStatus::empty : GameBookStatus::ready;
    });
}

Task<> GameVocabularyController::act(GameWordAction action)
{
    if (!ref.mounted() || !userWork().goesOn())
        co_return;
    const auto isOn = [&action](const GameVocabularySnapshot &words) {
        return action.sequence == words.sequence && action.revision == words.revision;
    };
    const bool isOnlyAbove = !isOn(state().snapshot);
    const GameVocabularySnapshot shown = isOnlyAbove ? m_above : state().snapshot;
    if (!isOn(shown) || (!action.bookId.isEmpty() && action.action != GameWordActionKind::add))
        co_return;
    switch (action.action) {
    case GameWordActionKind::book:
        choose(action.id);
        break;
    case GameWordActionKind::add:
        if (action.bookId.isEmpty() || holds(shown.books, action.bookId))
            co_await add(action.id, action.bookId);
        break;
    case GameWordActionKind::retry:
        m_forOverlay |= isOnlyAbove;
        if (shown.phase != GameVocabularyPhase::loading)
            co_await analyze(shown.sourceText, {.force = true});
        break;
    case GameWordActionKind::retryTranslation:
        retryTranslation();
        break;
    case GameWordActionKind::page:
        break;
    case GameWordActionKind::reloadBooks:
        co_await loadBooks().task();
        break;
    }
}

void GameVocabularyController::choose(const QString &bookId)
{
    if (!holds(state().snapshot.books, bookId))
        return;
    m_saveFailure.clear();
    change([&](GameVocabularySnapshot &next) { next.bookId = bookId; });
}

Task<> GameVocabularyController::add(QString rowId, QString bookId)
{
    const UserWork work = userWork().until(m_saving);
    const auto entry = m_words.beginSaving(rowId, bookId);
    if (!entry)
        co_return;
    m_saveFailure.clear();
    m_hasSavedSince = true;
    change([](GameVocabularySnapshot &next) { next.code = u"saving"_s; });
    QString failure;
    try {
        const auto repository = ref.read(gameDictionaryRepositoryProvider);
        co_await repository->save(*entry, work, ref.read(localeProvider), m_epoch, bookId);
    } catch (const std::exception &) {
        failure = gameFailureCode(std::current_exception(), u"saveFailed"_s);
    }
    if (!work.goesOn())
        co_return;
    m_words.endSaving(rowId, bookId);
    if (failure.isEmpty())
        m_words.markSaved(rowId, bookId);
    else
        m_saveFailure = failure;
    change([&](GameVocabularySnapshot &next) {
        if (failure.isEmpty() && (m_words.contains(rowId) || next.code == u"saving"))
            next.code = u"saved"_s;
    });
}
