#include "app/domain/scan/segment_refinement.h"

#include "app/domain/scan/characters.h"
#include "app/domain/scan/term_filter.h"

#include <QJsonArray>
#include <QJsonDocument>

QString buildSegmentRefineInput(const QString &ocrText, const QStringList &candidates)
{
    const QByteArray list = QJsonDocument(QJsonArray::fromStringList(candidates)).toJson(QJsonDocument::Compact);
    return u"OCR text:\n"_s + ocrText + u"\n\nCandidates: "_s + QString::fromUtf8(list);
}

// Verbs and adjectives lose their ending in longer words: 食べ過ぎる.
static bool holds(QStringView term, QStringView candidate)
{
    const bool mayInflect = (candidate.size() > 2 || holdsIdeograph(candidate)) && isHiragana(candidate.back());
    return term.contains(mayInflect ? candidate.chopped(1) : candidate);
}

QStringList partsOf(const QString &term, const QStringList &candidates)
{
    QStringList parts = candidates;
    parts.removeIf([&term](const QString &candidate) { return !holds(term, candidate); });
    return parts;
}

QStringList applyContainmentFilter(const QStringList &refined, const QString &ocrText, const QStringList &candidates)
{
    const QString text = normalizeExtractedTerm(ocrText);
    QStringList kept;
    bool isTraceable = !refined.isEmpty();
    for (const QString &term : refined) {
        const bool isThere = text.contains(normalizeExtractedTerm(term)) || candidates.contains(term);
        const QStringList terms = isThere ? QStringList{term} : partsOf(term, candidates);
        isTraceable = isTraceable && !terms.isEmpty();
        kept += terms;
    }
    if (isTraceable)
        return kept;
    const QString there = kept.join(u'\n');
    QStringList lost = candidates;
    lost.removeIf([&there](const QString &candidate) { return holds(there, candidate); });
    return kept + lost;
}
