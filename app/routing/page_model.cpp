#include "app/routing/page_model.h"

QVariant PageModel::data(const QModelIndex &index, int role) const
{
    return role == Qt::UserRole && index.isValid() ? QVariant::fromValue(m_pages[index.row()]) : QVariant();
}

void PageModel::setPages(const QList<Page> &pages)
{
    const auto same = [](const Page &a, const Page &b) { return a.id == b.id; };
    const int kept = int(std::mismatch(m_pages.cbegin(), m_pages.cend(), pages.cbegin(), pages.cend(), same).first -
                         m_pages.cbegin());
    for (int row = 0; row < kept; ++row) {
        if (m_pages.at(row).location == pages.at(row).location)
            continue;
        m_pages[row] = pages.at(row);
        Q_EMIT dataChanged(index(row), index(row));
    }
    if (kept < count()) {
        beginRemoveRows({}, kept, count() - 1);
        m_pages.remove(kept, count() - kept);
        endRemoveRows();
    }
    if (kept < pages.size()) {
        beginInsertRows({}, kept, int(pages.size()) - 1);
        m_pages.append(pages.sliced(kept));
        endInsertRows();
    }
    Q_EMIT countChanged();
}
