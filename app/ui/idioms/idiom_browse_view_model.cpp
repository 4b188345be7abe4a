#include "app/ui/idioms/idiom_browse_view_model.h"
#include "app/data/repositories/idiom_repository.h"
#include "app/domain/words/record_lists.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<IdiomBrowseViewModel> idiomBrowseViewModelProvider{};

static std::optional<QString> typeOf(IdiomKind::Value kind)
{
    switch (kind) {
    case IdiomKind::All:
        break;
    case IdiomKind::Kanyouku:
        return QStringLiteral("kanyouku");
    case IdiomKind::Kotowaza:
        return QStringLiteral("kotowaza");
    case IdiomKind::Yojijukugo:
        return QStringLiteral("yojijukugo");
    }
    return std::nullopt;
}

Task<IdiomPageResponse> IdiomBrowseViewModel::page(Choice choice, int offset) const
{
    return ref.read(idiomRepositoryProvider)
        ->browse({.offset = offset,
                  .query = choice.query.isEmpty() ? std::nullopt : std::optional(choice.query),
                  .type = typeOf(choice.kind)});
}

Task<IdiomBrowseState> IdiomBrowseViewModel::firstPage(Choice choice) const
{
    const IdiomPageResponse first = co_await page(choice, 0);
    co_return IdiomBrowseState{
        .idioms = first.idioms, .totalCount = first.totalCount, .kind = choice.kind, .query = choice.query};
}

Task<IdiomBrowseState> IdiomBrowseViewModel::build()
{
    ++m_generation;
    if (!std::exchange(m_buildsAsked, false))
        m_asked = {};
    return firstPage(m_asked);
}

void IdiomBrowseViewModel::search(const QString &text) { choose({m_asked.kind, text.trimmed()}); }

void IdiomBrowseViewModel::setKind(IdiomKind::Value kind) { choose({kind, m_asked.query}); }

void IdiomBrowseViewModel::choose(Choice choice)
{
    if (choice == m_asked && !state().hasFailure())
        return;
    m_asked = std::move(choice);
    if (state().value && !state().loading && !state().hasFailure())
        return reload().detach();
    m_buildsAsked = true;
    ref.invalidate(idiomBrowseViewModelProvider);
    ref.read(idiomBrowseViewModelProvider); // now, not at the next look at it
}

Task<> IdiomBrowseViewModel::reload()
{
    const int generation = ++m_generation;
    change([](IdiomBrowseState &list) {
        list.loadingMore = false;
        list.reloading = true;
    });
    const auto first = firstPage(m_asked);
    co_await ended(first);
    if (generation != m_generation)
        co_return;
    if (first.failure())
        setState(AsyncValue<IdiomBrowseState>::failed(first.failure()));
    else
        setData(first.result());
}

void IdiomBrowseViewModel::loadMore()
{
    const auto now = state();
    if (!now.loading && now.value && !now.value->reloading && !now.value->loadingMore && now.value->hasMore())
        append().detach();
}

Task<> IdiomBrowseViewModel::append()
{
    const int generation = m_generation;
    change([](IdiomBrowseState &list) { list.loadingMore = true; });
    const auto next = page(m_asked, int(state().value->idioms.size()));
    co_await ended(next);
    if (generation != m_generation)
        co_return;
    change([next](IdiomBrowseState &list) {
        list.loadingMore = false;
        if (next.failure()) // the list stays as it is, and scrolling asks again
            return;
        appendNew(list.idioms, next.result().idioms);
        list.totalCount = next.result().totalCount;
    });
}
