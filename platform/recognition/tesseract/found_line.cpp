#include "platform/recognition/tesseract/found_line.h"

#include <QLineF>
#include <QtMath>

#include <algorithm>

static QPointF directionOf(const QPolygonF &middle)
{
    const QPointF whole = middle.last() - middle.first();
    return whole / std::hypot(whole.x(), whole.y());
}

static QPointF across(const QPointF &direction) { return {-direction.y(), direction.x()}; }

double FoundLine::length() const { return QLineF(middle.first(), middle.last()).length(); }

double FoundLine::degrees() const
{
    const QPointF direction = directionOf(middle);
    return qRadiansToDegrees(std::atan2(direction.y(), direction.x()));
}

bool FoundLine::isUpright() const
{
    const QPointF direction = directionOf(middle);
    return middle.size() == 2 && (direction.x() == 0 || direction.y() == 0);
}

QPointF FoundLine::inPicture(const QPointF &place) const
{
    const QPointF direction = directionOf(middle);
    const auto along = [&](const QPointF &point) { return QPointF::dotProduct(point - middle.first(), direction); };
    const auto end = std::find_if(middle.begin() + 1, middle.end() - 1,
                                  [&](const QPointF &point) { return along(point) > place.x(); });
    const QPointF start = *(end - 1), piece = *end - start;
    const double part = (place.x() - along(start)) / QPointF::dotProduct(piece, direction);
    return start + part * piece + place.y() * across(direction);
}

QPointF FoundLine::inLine(const QPointF &place) const
{
    const QPointF direction = directionOf(middle);
    const double along = QPointF::dotProduct(place - middle.first(), direction);
    return {along, QPointF::dotProduct(place - inPicture({along, 0}), across(direction))};
}
