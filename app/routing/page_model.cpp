#include "app/routing/page_model.h"

QVariant PageModel::data(const QModelIndex &index, int role) const
{
    return role == Qt::UserRole && index.isValid() ? QVariant::fromValue(m_pages[index.row()]) : QVariant();
}

int PageModel::rowOf(int id) const
{
    const auto found = std::ranges::find(m_pages, id, &Page::id);
    return found == m_pages.cend() ? -1 : int(found - m_pages.cbegin());
}

void PageModel::setPages(const QList<Page> &pages)
{
    const auto stays = [&pages](const Page &page) {
        return std::ranges::find(pages, page.id, &Page::id) != pages.cend();
    };
    // Neighbours go at once: otherwise each page below would be on top for a moment, and load what it shows.
    for (int last = count() - 1; last >= 0; --last) {
        int first = last + 1;
        while (first > 0 && !stays(m_pages.at(first - 1)))
            --first;
        if (first > last)
            continue;
        beginRemoveRows({}, first, last);
        m_pages.remove(first, last - first + 1);
        endRemoveRows();
        last = first;
    }
    for (int row = 0; row < pages.size(); ++row) {
        if (row == count() || m_pages.at(row).id != pages.at(row).id) {
            beginInsertRows({}, row, row);
            m_pages.insert(row, pages.at(row));
            endInsertRows();
        } else if (m_pages.at(row).location != pages.at(row).location) {
            m_pages[row] = pages.at(row);
            Q_EMIT dataChanged(index(row), index(row));
        }
    }
    Q_EMIT countChanged();
}
