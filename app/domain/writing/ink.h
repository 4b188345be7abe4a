#pragma once
#include <QList>
#include <QString>

#include <variant>

// Where the pen was, in pixels of the canvas.
struct InkPoint
{
    double x;
    double y;
    bool operator==(const InkPoint &) const = default;
};

// From pen down to pen up.
struct InkStroke
{
    QList<InkPoint> points;
    bool operator==(const InkStroke &) const = default;
};

// What was read from handwriting.
struct HandwritingCandidates
{
    QStringList candidates; // best first; none when there was nothing to read
    bool operator==(const HandwritingCandidates &) const = default;
};
struct HandwritingFailed
{
    bool operator==(const HandwritingFailed &) const = default;
};
struct HandwritingUnsupported
{
    bool operator==(const HandwritingUnsupported &) const = default;
};
using HandwritingResult = std::variant<HandwritingCandidates, HandwritingFailed, HandwritingUnsupported>;

// Only the best candidate counts. Letters that look alike, such as ロ and 口, are equal: by hand nobody can tell them
// apart.
bool gradesAsCorrect(const QString &answer, const QStringList &candidates);
