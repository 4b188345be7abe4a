#include "app/domain/scan/segment_refinement.h"

#include <QJsonArray>
#include <QJsonDocument>

QString buildSegmentRefineInput(const QString &ocrText, const QStringList &candidates)
{
    const QByteArray list = QJsonDocument(QJsonArray::fromStringList(candidates)).toJson(QJsonDocument::Compact);
    return QStringLiteral("OCR text:\n") + ocrText + QStringLiteral("\n\nCandidates: ") + QString::fromUtf8(list);
}

QStringList applyContainmentFilter(QStringList refined, const QString &ocrText, const QStringList &candidates)
{
    refined.removeIf([&](const QString &term) { return !ocrText.contains(term) && !candidates.contains(term); });
    return refined.isEmpty() ? candidates : refined;
}
