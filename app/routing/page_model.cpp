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
    for (int row = count() - 1; row >= 0; --row) {
        if (std::ranges::find(pages, m_pages.at(row).id, &Page::id) != pages.cend())
            continue;
        beginRemoveRows({}, row, row);
        m_pages.removeAt(row);
        endRemoveRows();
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
