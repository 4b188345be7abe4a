#pragma once
#include <QObject>
#include <QQmlEngine>

// Marks a control that guided tours can point at: `TourAnchor.name: "words.sort"`.
class TourAnchor : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to the item that it marks")
    QML_ATTACHED(TourAnchor)
    Q_PROPERTY(QString name MEMBER m_name NOTIFY nameChanged)
public:
    using QObject::QObject;
    static TourAnchor *qmlAttachedProperties(QObject *item) { return new TourAnchor(item); }

Q_SIGNALS:
    void nameChanged();

private:
    QString m_name;
};
