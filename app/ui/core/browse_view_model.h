#pragma once
#include "app/domain/words/record_lists.h"
#include "app/ui/core/paged_notifier.h"
#include "platform/state/records.h"

// What a search or another choice has found on the backend, as far as it is loaded.
template <typename Item, typename ItemChoice>
struct BrowsedPages
{
    using Choice = ItemChoice;

    QList<Item> items;
    int totalCount = 0; // on the backend, loaded or not
    Choice choice = {};
    int load = 0; // the latest one that ended
    bool isAppending = false;
    bool pageFailed = false; // the latest one after these
    bool reloading = false;  // what was chosen since is on its way

    Records records() const { return items; }
    bool hasMore() const { return items.size() < totalCount; }
    bool isEmpty() const { return items.isEmpty(); } // as the screen shows them
    void append(const BrowsedPages &next)
    {
        appendNew(items, next.items);
        totalCount = next.totalCount;
    }
    bool operator==(const BrowsedPages &) const = default;
};

// Loads them page by page. The list always belongs to what was chosen last, which a second try asks for again. `S` is
// a BrowsedPages with what QML reads of it.
template <typename S>
class BrowseViewModel : public PagedNotifier<S>
{
public:
    using Choice = typename S::Choice;

    Task<S> build() override
    {
        ++m_load;
        const auto now = this->state();
        if (now.value && now.value->reloading) // the user waits for another choice, and hears of a failure
            this->setState(AsyncValue<S>::waiting(now.value));
        return this->orAsBefore(firstPage(m_wanted));
    }

protected:
    // The items from `offset` on, and how many there are in all.
    virtual Task<S> page(Choice choice, int offset) = 0;

    // Has the list built again at once: `loadAgain(…)` with its own provider.
    virtual void beginAnew() = 0;
    template <typename Source>
    void loadAgain(const Source &provider)
    {
        this->ref.invalidate(provider);
        this->ref.read(provider); // now, not at the next look at it
    }

    // What the user asked for last, which may still be on its way.
    const Choice &wanted() const { return m_wanted; }

    void choose(Choice choice)
    {
        const auto now = this->state();
        if (choice == m_wanted && !now.hasFailure())
            return;
        m_wanted = std::move(choice);
        // An empty list has nothing to show meanwhile, and would say that nothing was found.
        if (now.value && !now.value->isEmpty() && !now.loading && !now.hasFailure())
            reload().detach();
        else
            beginAnew();
    }

    void loadNextPage()
    {
        const auto now = this->state();
        if (!now.loading && now.value && !now.value->reloading && !now.value->isAppending && now.value->hasMore())
            append().detach();
    }

private:
    Task<S> firstPage(Choice choice)
    {
        const int load = m_load;
        S first = co_await page(choice, 0);
        first.load = load;
        first.choice = choice;
        co_return first;
    }

    Task<> reload()
    {
        const int load = ++m_load;
        this->change([](S &list) {
            list.isAppending = false;
            list.reloading = true;
        });
        const auto first = firstPage(m_wanted);
        co_await ended(first);
        if (load != m_load)
            co_return;
        if (first.failure())
            this->setState(AsyncValue<S>::failed(first.failure()));
        else
            this->setData(first.result());
    }

    Task<> append()
    {
        const int load = m_load;
        this->change([](S &list) {
            list.isAppending = true;
            list.pageFailed = false;
        });
        const auto next = page(m_wanted, int(this->state().value->items.size()));
        co_await ended(next);
        if (load != m_load)
            co_return;
        this->change([next](S &list) {
            list.isAppending = false;
            list.pageFailed = bool(next.failure());
            if (list.pageFailed) // the list stays as it is, and scrolling asks again
                return;
            list.append(next.result());
        });
    }

    using PagedNotifier<S>::m_load;
    Choice m_wanted = {};
};
