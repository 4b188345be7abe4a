#include "app/ui/wordbooks/wordbook_create_view_model.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/ui/wordbooks/wordbook_error.h"

constinit const NotifierProvider<WordbookCreateViewModel> wordbookCreateViewModelProvider{Life::Watched};

Reply WordbookCreateViewModel::submit(const QString &description, const QString &name, bool shared,
                                      const QStringList &tags)
{
    if (state().loading)
        return {};
    const auto creation = run([=, this] { return create(description, name, shared, tags); });
    return orToldWhy(ref, creation, "wordbooks.createFailed");
}

Task<> WordbookCreateViewModel::create(QString description, QString name, bool shared, QList<QString> tags)
{
    const auto overlays = ref.read(overlaysProvider);
    const auto given = description.isEmpty() ? std::nullopt : std::optional(std::move(description));
    co_await ref.read(wordbookRepositoryProvider)
        ->create({.description = given, .name = std::move(name), .shared = shared, .tags = std::move(tags)});
    overlays->showTamiroNotice(textOf("wordbooks.wordbookCreated"));
}
