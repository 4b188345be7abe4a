#include "app/ui/words/new_wordbook.h"

#include "app/data/repositories/wordbook_repository.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

constinit const NotifierProvider<NewWordbookViewModel> newWordbookViewModelProvider{Life::Watched};

static Task<WordbookResponse> make(Ref ref, QString name)
{
    const auto overlays = ref.read(overlaysProvider);
    const WordbookResponse made = co_await ref.read(wordbookRepositoryProvider)->create({.name = std::move(name)});
    overlays->showTamiroNotice(textOf("wordbooks.wordbookCreated"));
    co_return made;
}

Reply NewWordbookViewModel::create(const QString &name)
{
    const auto creation = run([=, this] { return make(ref, name); });
    return orTold(ref.read(overlaysProvider), creation, [](const std::exception_ptr &failure) {
        return wordbookErrorMessage(failure, textOf("wordbooks.createFailed"));
    });
}
