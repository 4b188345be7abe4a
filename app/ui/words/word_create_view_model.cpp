#include "app/ui/words/word_create_view_model.h"

#include "app/data/auth/same_user.h"
#include "app/data/repositories/word_repository.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/data/services/api_failure.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<WordCreateViewModel> wordCreateViewModelProvider{Life::Watched};

Task<WordCreateResult> WordCreateViewModel::submit(WordFormValues word, QList<QString> wordbookIds)
{
    return run([=, this] { return create(word, wordbookIds); });
}

// What the user has changed in the form since.
static WordEdit editOf(const WordFormValues &before, const WordFormValues &now)
{
    const auto changed = [&](auto field) {
        return now.*field == before.*field ? std::nullopt : std::optional(now.*field);
    };
    return {.jlptLevel = now.jlptLevel,
            .meaning = changed(&WordFormValues::meaning),
            .notes = changed(&WordFormValues::notes),
            .reading = changed(&WordFormValues::reading),
            .tags = changed(&WordFormValues::tags)};
}

// A word that there is already was made by the attempt before, when only its reply was lost.
Task<WordResponse> WordCreateViewModel::wordOf(WordFormValues values)
{
    const SameUser user(ref.container());
    const auto words = ref.read(wordRepositoryProvider);
    const auto lost = m_lost && m_lost->term == values.term ? m_lost : std::nullopt;
    const auto creation = words->create({.dictionaryEntryId = values.dictionaryEntryId,
                                         .jlptLevel = values.jlptLevel,
                                         .meaning = values.meaning,
                                         .notes = values.notes.isEmpty() ? std::nullopt : std::optional(values.notes),
                                         .reading = values.reading,
                                         .tags = values.tags,
                                         .term = values.term});
    co_await ended(creation);
    const auto failure = creation.failure();
    m_lost = !failure ? std::nullopt : lost || !mayHaveHappened(failure) ? lost : values;
    if (!lost || !isDuplicateWordError(failure))
        co_return creation.result();

    user.require();
    const QList<WordResponse> found = (co_await words->search(values.term)).words;
    user.require();
    const auto word = std::ranges::find(found, values.term, &WordResponse::term);
    if (word == found.end())
        co_return creation.result();
    const WordResponse there = values == *lost ? *word : co_await words->update(word->id, editOf(*lost, values));
    m_lost.reset();
    co_return there;
}

Task<WordCreateResult> WordCreateViewModel::create(WordFormValues word, QList<QString> wordbookIds)
{
    const SameUser user(ref.container());
    const WordResponse created = co_await wordOf(std::move(word));
    user.require();
    QList<Task<WordbookItemResponse>> additions; // all at once
    for (const QString &id : std::as_const(wordbookIds))
        additions.append(ref.read(wordbookRepositoryProvider)->addWord(id, created.id));

    WordCreateResult result;
    for (const auto &addition : std::as_const(additions)) {
        try {
            co_await addition;
        } catch (const std::exception &) {
            result.wordbookFailed = true;
        }
    }
    co_return result;
}

bool WordCreateViewModel::isDuplicate(const QVariant &failure)
{
    return isDuplicateWordError(failure.value<Failure>().cause());
}
