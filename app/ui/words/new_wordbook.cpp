#include "app/ui/words/new_wordbook.h"

#include "app/data/repositories/wordbook_repository.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

constinit const NotifierProvider<NewWordbookViewModel> newWordbookViewModelProvider{Life::Watched};

Reply NewWordbookViewModel::create(const QString &name)
{
    const auto creation = run([=, this] { return ref.read(wordbookRepositoryProvider)->create({.name = name}); });
    return orTold(ref.read(overlaysProvider), creation, [](const std::exception_ptr &failure) {
        return wordbookErrorMessage(failure, textOf("wordbooks.createFailed"));
    });
}
