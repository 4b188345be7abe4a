#include "app/data/chat/chat_repository.h"

#include "api/ai_context_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/repositories/dictionary_repository.h"
#include "app/data/repositories/idiom_repository.h"
#include "app/data/repositories/kanji_repository.h"
#include "app/data/repositories/word_repository.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/domain/chat/json_member.h"

constinit const Provider<std::shared_ptr<ChatRepository>> chatRepositoryProvider{[](Ref ref) {
    return std::make_shared<ChatRepository>(
        ChatRepository::Sources{.words = ref.watch(wordRepositoryProvider),
                                .wordbooks = ref.watch(wordbookRepositoryProvider),
                                .dictionary = ref.watch(dictionaryRepositoryProvider),
                                .idioms = ref.watch(idiomRepositoryProvider),
                                .kanji = ref.watch(kanjiRepositoryProvider),
                                .context = ref.watch(tamiroApiProvider)->aiContextController()},
        ref.watch(userWorkProvider));
}};

QString ChatRepository::wordRef(const WordResponse &word)
{
    const QString entryId = word.dictionaryEntryId;
    if (entryId.isEmpty())
        return m_refs.ref(word.id);
    if (!word.term.trimmed().isEmpty()) {
        m_evidence.insert(
            word.id, {.dictionaryEntryId = entryId, .term = word.term, .reading = word.reading, .fromSavedWord = true});
    }
    return m_refs.ref(word.id, entryId);
}

QString ChatRepository::resolved(const Json &arguments, const char *key) const
{
    const QString ref = textMember(arguments, key).value_or(QString());
    const auto entry = m_refs.resolve(ref);
    if (!entry)
        throw UnresolvedRefError(ref);
    return entry->id;
}
