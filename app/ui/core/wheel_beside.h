#pragma once
#include <QQuickItem>

// Lies behind a page that is narrower than its surroundings: there the wheel acts as at the nearest place of the page.
class WheelBeside : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQuickItem *page MEMBER m_page)

protected:
    void wheelEvent(QWheelEvent *event) override;

private:
    QQuickItem *m_page = nullptr;
};
