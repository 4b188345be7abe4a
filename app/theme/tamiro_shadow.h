#pragma once
#include <QColor>
#include <QQuickItem>

// The shadow of a box with round corners, as an item that fills the box and lies under it:
//
//     TamiroShadow { anchors.fill: parent; z: -1; radius: parent.radius }
//
// Effects would need a graphics card; this is one small picture, stretched.
class TamiroShadow : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Kind kind MEMBER m_kind NOTIFY changed)
    Q_PROPERTY(qreal radius MEMBER m_radius NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
public:
    // Of floating surfaces, and the softer one of the navigation bar.
    enum Kind { Floating, Nav };
    Q_ENUM(Kind)

    explicit TamiroShadow(QQuickItem *parent = nullptr);

Q_SIGNALS:
    void changed();

protected:
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    Kind m_kind = Floating;
    qreal m_radius = 8;
    QColor m_color = Qt::black;
    bool m_pictureIsOld = true;
};
