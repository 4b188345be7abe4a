#include "app/ui/words/word_create_view_model.h"

#include "app/data/auth/user_work.h"
#include "app/data/local/error_log.h"
#include "app/data/repositories/word_repository.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

constinit const NotifierProvider<WordCreateViewModel> wordCreateViewModelProvider{Life::Watched};

Task<WordCreateResult> WordCreateViewModel::submit(WordFormValues word, QList<QString> wordbookIds)
{
    return run([=, this] { return create(word, wordbookIds); });
}

Task<WordCreateResult> WordCreateViewModel::create(WordFormValues word, QList<QString> wordbookIds)
{
    const UserWork work = ref.read(userWorkProvider);
    const WordResponse created = co_await createOnce(work, ref.read(wordRepositoryProvider), m_lost, requestFor(word));
    work.require();
    QList<Task<WordbookItemResponse>> additions; // all at once
    for (const QString &id : std::as_const(wordbookIds))
        additions.append(ref.read(wordbookRepositoryProvider)->addWord(id, created.id));

    const auto log = ref.read(errorLogProvider);
    WordCreateResult result;
    for (const auto &addition : std::as_const(additions)) {
        try {
            co_await addition;
        } catch (const std::exception &) {
            log->record(std::current_exception()).detach();
            result.wordbookFailed = true;
        }
    }
    co_return result;
}

static Task<WordCreateResult> completeOrTold(std::shared_ptr<Overlays> overlays, Task<WordCreateResult> creation)
{
    const WordCreateResult result = co_await creation;
    if (result.wordbookFailed)
        overlays->showTamiroNotice(textOf("words.wordAddedWordbookFailed"), TamiroNoticeVariant::Warning);
    co_return result;
}

Reply WordCreateViewModel::submit(const QVariantMap &word, const QStringList &wordbookIds)
{
    const auto overlays = ref.read(overlaysProvider);
    const auto creation = completeOrTold(overlays, submit(WordFormValues::fromQml(word), wordbookIds));
    return orTold(overlays, creation, [](const std::exception_ptr &failure) {
        return isDuplicateWordError(failure) ? textOf("words.duplicateWord") : textOf("words.createFailed");
    });
}

bool WordCreateViewModel::isDuplicate(const QVariant &failure)
{
    return isDuplicateWordError(failure.value<Failure>().cause());
}
