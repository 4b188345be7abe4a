#include "app/theme/tamiro_shadow.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGNinePatchNode>

#include <cmath>

namespace {
struct Look
{
    qreal alpha;
    qreal blur;
    qreal down;
};
constexpr Look floating{0.18, 12, 4};
constexpr Look nav{0.08, 16, 4};

// How dark a blurred box with round corners is at a distance from its edge, which is negative inside.
qreal shade(qreal distance, qreal sigma) { return 0.5 * std::erfc(distance / (sigma * std::sqrt(2.0))); }

// A box just large enough for its corners, with the blur around it.
QImage picture(const QColor &color, const Look &look, qreal radius, qreal ratio)
{
    const qreal sigma = look.blur / 2;
    const qreal corner = look.blur + radius;
    const int side = int(std::ceil((2 * (look.blur + corner) + 1) * ratio));
    const qreal half = side / ratio / 2 - look.blur;    // of the box
    const qreal round = std::min(half, radius + sigma); // blurring rounds the corners further
    QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < side; ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < side; ++x) {
            const qreal across = std::abs((x + 0.5) / ratio - side / ratio / 2) - half + round;
            const qreal down = std::abs((y + 0.5) / ratio - side / ratio / 2) - half + round;
            const qreal distance =
                std::hypot(std::max(across, 0.0), std::max(down, 0.0)) + std::min(std::max(across, down), 0.0) - round;
            const qreal alpha = look.alpha * shade(distance, sigma);
            line[x] = qPremultiply(qRgba(color.red(), color.green(), color.blue(), int(std::lround(alpha * 255))));
        }
    }
    image.setDevicePixelRatio(ratio);
    return image;
}
} // namespace

TamiroShadow::TamiroShadow(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    connect(this, &TamiroShadow::changed, this, [this] {
        m_pictureIsOld = true;
        update();
    });
}

QSGNode *TamiroShadow::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    const Look &look = m_kind == Nav ? nav : floating;
    const qreal ratio = window()->effectiveDevicePixelRatio();
    auto *node = static_cast<QSGNinePatchNode *>(old);
    if (!node) {
        node = window()->createNinePatchNode();
        m_pictureIsOld = true;
    }
    if (std::exchange(m_pictureIsOld, false))
        node->setTexture(window()->createTextureFromImage(picture(m_color, look, m_radius, ratio)));
    const qreal edge = 2 * look.blur + m_radius;
    node->setBounds(boundingRect().adjusted(-look.blur, look.down - look.blur, look.blur, look.down + look.blur));
    node->setDevicePixelRatio(ratio);
    node->setPadding(edge, edge, edge, edge);
    node->update();
    return node;
}
