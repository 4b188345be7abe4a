#pragma once
#include "platform/async/ended.h"
#include "platform/state/notifier.h"

// A list that the user reads page by page. `S` has `isAppending`, and `load`: the number of the latest load that ended.
template <typename S>
class PagedNotifier : public AsyncNotifier<S>
{
protected:
    // For `build`, around the load of the list: a page that is on its way belongs to the one before, and is dropped.
    // When the new list doesn't come, that one stays, and its owner is told to ask for the page again.
    Task<S> orAsBefore(Task<S> list)
    {
        const int load = m_load;
        co_await ended(list);
        if (list.failure() && load == m_load && this->state().value)
            this->change([load](S &before) {
                before.isAppending = false;
                before.load = load;
            });
        co_return list.result();
    }

    // For when something has left the list, and other things may have come in its place: `page` tells how many there
    // are now. Only when they are more than are known is the list read again.
    template <typename Page>
    Task<> catchUpIfMore(Task<Page> page)
    {
        const int load = m_load, known = this->state().value->totalCount;
        co_await ended(page);
        if (load == m_load && (page.failure() || page.result().totalCount > known))
            this->catchUp();
    }

    int m_load = 0; // counted by `build`: what began with an older one leaves a newer list alone
};
