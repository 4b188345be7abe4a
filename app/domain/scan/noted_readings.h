#pragma once
#include "app/domain/scan/line_chunks.h"
#include "app/domain/scan/term_resolution.h"

// Tells which of the kana beside a text's words are their readings, and which are words themselves: 動物（ねこ）.
class NotedReadings
{
public:
    // The chunks are without those kana.
    NotedReadings(const LineChunks &chunks, const SegmentResponse &segments);

    QStringList doubtfulTerms() const; // that the segmentation reads in another way
    void settle(const EntriesByTerm &entries);

    const QHash<QString, QString> &readings() const { return m_readings; } // whole ones, by dictionary form
    const QSet<qsizetype> &words() const { return m_words; }               // by the start of the kana

private:
    struct Doubt
    {
        QString term;
        QList<NotedKana> noted;
    };
    void accept(const QList<NotedKana> &noted, const QString &term, const QString &reading);

    QList<Doubt> m_doubts;
    QHash<QString, QString> m_readings;
    QSet<qsizetype> m_words;
};
