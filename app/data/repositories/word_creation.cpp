#include "app/data/repositories/word_creation.h"

#include "app/data/auth/same_user.h"
#include "app/data/repositories/word_repository.h"
#include "app/data/services/api_failure.h"
#include "platform/async/ended.h"

CreateWordRequest requestFor(const WordFormValues &word)
{
    return {.dictionaryEntryId = word.dictionaryEntryId,
            .jlptLevel = word.jlptLevel,
            .meaning = word.meaning,
            .notes = word.notes.isEmpty() ? std::nullopt : std::optional(word.notes),
            .reading = word.reading,
            .tags = word.tags,
            .term = word.term};
}

// What the user has changed since.
static WordEdit editOf(const CreateWordRequest &before, const CreateWordRequest &now)
{
    const auto changed = [](const auto &before, const auto &now) {
        return now == before ? std::nullopt : std::optional(now);
    };
    return {.jlptLevel = now.jlptLevel,
            .meaning = changed(before.meaning, now.meaning),
            .notes = changed(before.notes.value_or(QString()), now.notes.value_or(QString())),
            .reading = changed(before.reading, now.reading),
            .tags = changed(before.tags, now.tags)};
}

Task<WordResponse> createOnce(Ref ref, LostWords lost, CreateWordRequest word)
{
    const SameUser user(ref.container());
    const auto words = ref.read(wordRepositoryProvider);
    const auto creation = words->create(word);
    co_await ended(creation);
    const auto failure = creation.failure();
    const auto before = lost->constFind(word.term);
    if (before == lost->cend() || !isDuplicateWordError(failure)) {
        if (!failure)
            lost->remove(word.term);
        else if (before == lost->cend() && mayHaveHappened(failure))
            lost->insert(word.term, word);
        co_return creation.result();
    }

    const CreateWordRequest sent = *before;
    user.require();
    const QList<WordResponse> found = (co_await words->search(word.term)).words;
    user.require();
    const auto there = std::ranges::find(found, word.term, &WordResponse::term);
    if (there == found.end())
        co_return creation.result();
    const WordResponse created = word == sent ? *there : co_await words->update(there->id, editOf(sent, word));
    lost->remove(word.term);
    co_return created;
}
