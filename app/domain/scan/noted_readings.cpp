#include "app/domain/scan/noted_readings.h"

#include <algorithm>

// The kana may be a part of the reading, or begin before the word.
static std::optional<QString> readingMeant(const NotedKana &noted, const QList<DictionaryResult> &entries)
{
    QStringList readings;
    for (const DictionaryResult &entry : entries) {
        for (const JapaneseForm &form : entry.japanese) {
            if (form.reading.contains(noted.ofKanji) || noted.kana.endsWith(form.reading))
                readings.append(form.reading);
        }
    }
    const auto nearest = std::ranges::min_element(readings, {}, [&noted](const QString &reading) {
        return std::pair(size_t(reading.indexOf(noted.ofKanji)), reading.size());
    });
    return nearest == readings.end() ? std::nullopt : std::optional(*nearest);
}

NotedReadings::NotedReadings(const LineChunks &chunks, const SegmentResponse &segments)
{
    for (const NotedKana &noted : chunks.leftOut()) {
        if (!noted.inBrackets) // which hardly ever hold anything but a reading, that of a name, too
            m_words.insert(noted.start);
    }
    if (segments.spans.size() != segments.terms.size())
        return;
    for (qsizetype i = 0; i < segments.spans.size(); ++i) {
        const TermSpan &span = segments.spans.at(i);
        const SegmentedTerm &term = segments.terms.at(i);
        for (const NotedKana &noted : chunks.notedIn(span)) {
            if (term.reading.startsWith(noted.ofKanji) || span.reading.value_or(QString()).startsWith(noted.ofKanji))
                accept(noted, term.base, term.reading);
            else
                m_doubts.append({term.base, noted});
        }
    }
}

void NotedReadings::accept(const NotedKana &noted, const QString &term, const QString &reading)
{
    m_readings.insert(term, reading);
    m_words.remove(noted.start);
}

QStringList NotedReadings::doubtfulTerms() const
{
    QStringList terms;
    for (const Doubt &doubt : m_doubts)
        terms.append(doubt.term);
    terms.removeDuplicates();
    return terms;
}

void NotedReadings::settle(const EntriesByTerm &entries)
{
    for (const auto &[term, noted] : std::as_const(m_doubts)) {
        const QList<DictionaryResult> found = entries.value(term);
        if (const auto reading = readingMeant(noted, found))
            accept(noted, term, *reading);
        else if (!found.isEmpty())
            m_words.insert(noted.start);
    }
}
