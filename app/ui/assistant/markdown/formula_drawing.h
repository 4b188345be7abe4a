#pragma once
#include <QImage>

struct Formula
{
    QImage drawing; // its transparency alone; null when the formula has an error
    qreal descent = 0;

    QSizeF size() const { return drawing.deviceIndependentSize(); }
    qreal ascent() const { return size().height() - descent; }
};

// Draws a formula from the SVG that MathJax writes without a font cache, for a text of this size on a screen with
// `scale` pixels for each. Throws with the reason when that can't be. Any thread.
Formula drawFormula(const QString &svg, int pixelSize, qreal scale);
