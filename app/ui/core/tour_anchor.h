#pragma once
#include <QPointer>
#include <QQuickItem>
#include <QVariantAnimation>

#include <optional>

// Marks a control that guided tours can point at: `TourAnchor.name: "words.sort"`.
class TourAnchor : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to the item that it marks")
    QML_ATTACHED(TourAnchor)
    Q_PROPERTY(QString name MEMBER m_name NOTIFY nameChanged)
public:
    explicit TourAnchor(QObject *item);
    ~TourAnchor() override;
    static TourAnchor *qmlAttachedProperties(QObject *item) { return new TourAnchor(item); }

    // The newest visible control of this name among the items in `screens`. Other screens have controls of the same
    // names: hidden tabs, pages below, and the real ones under a tour's.
    static QQuickItem *find(const QString &name, const QQuickItem &screens);

Q_SIGNALS:
    void nameChanged();

private:
    QString m_name;
};

// Where a control is among what scrolls around it.
class ControlInView
{
public:
    explicit ControlInView(QQuickItem &control);

    // The part that isn't scrolled away, as `place` sees it.
    std::optional<QRectF> visibleIn(const QQuickItem &place) const;
    bool isCutOff() const; // at the top or bottom
    // Brings it to the top of what scrolls, so that its explanation has room below. The result does so, unless it is
    // there already.
    [[nodiscard]] std::unique_ptr<QVariantAnimation> scrollHere(int duration) const;

private:
    QRectF inScene() const { return m_control.mapRectToScene(m_control.boundingRect()); }
    QRectF visibleInScene() const;

    QQuickItem &m_control;
    QQuickItem *const m_scroller; // a Flickable, or none
};
