#include "app/ui/words/new_wordbook.h"

#include "app/data/repositories/wordbook_repository.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<NewWordbookViewModel> newWordbookViewModelProvider{Life::Watched};

Task<QString> NewWordbookViewModel::askAndCreate()
{
    const auto overlays = ref.read(overlaysProvider);
    const auto wordbooks = ref.read(wordbookRepositoryProvider);
    PromptOptions question{.title = textOf("wordbooks.create"),
                           .hintText = textOf("wordbooks.namePlaceholder"),
                           .maxLength = 100,
                           .inputKey = u"new-wordbook-name"_s,
                           .confirmLabel = textOf("common.save"),
                           .confirmKey = u"new-wordbook-save"_s};
    while (const auto name = co_await overlays->showTamiroPrompt(question)) {
        const auto creation = run([=] { return wordbooks->create({.name = *name}); });
        co_await ended(creation);
        if (!creation.failure()) {
            overlays->showTamiroNotice(textOf("wordbooks.wordbookCreated")); // a failure may still stand there
            co_return creation.result().id;
        }
        overlays->showTamiroNotice(wordbookErrorMessage(creation.failure(), textOf("wordbooks.createFailed")),
                                   TamiroNoticeVariant::Warning);
        question.initialValue = *name;
    }
    co_return QString();
}
