#pragma once
#include <QQuickItem>

#include <optional>

// Notices each key, click and movement of the mouse in its window, whatever they are meant for.
class Presence : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
Q_SIGNALS:
    void noticed();

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    bool eventFilter(QObject *target, QEvent *event) override;

private:
    bool isSign(const QEvent &event);

    std::optional<QPointF> m_pointer;
};
