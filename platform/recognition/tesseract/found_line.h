#pragma once
#include <QPolygonF>

// A line of text in a picture. It may lean, run from top to bottom, or be bent, as on the page of an open book.
struct FoundLine
{
    QPolygonF middle;  // runs through the letters, from the first to the last
    double height = 0; // of its letters

    double length() const;
    double degrees() const; // by which it is turned: about 90 when it is written from top to bottom
    bool isWrittenDown() const { return degrees() >= 45; }
    bool isUpright() const; // neither bent nor leaning
    QPointF centre() const { return inPicture({length() / 2, 0}); }

    // From the line, laid straight along the x axis, to the picture, and back.
    QPointF inPicture(const QPointF &place) const;
    QPointF inLine(const QPointF &place) const;
};
