#include "tests/support/sample_locations.h"

#include <QDate>
#include <QHash>

SampleLocations::SampleLocations(DevServer &server)
{
    DevClient learner = server.signedIn("learner@tamiro.test");
    m_wordbookId = QString::fromStdString(learner.get("/v1/wordbooks").json["wordbooks"][0]["id"]);
    const QByteArray cat = u"猫"_s.toUtf8().toPercentEncoding(); // the dictionary has much on it
    m_wordId = QString::fromStdString(learner.get("/v1/words/search?q=" + cat).json["words"][0]["id"]);
    m_grammarPointId = QString::fromStdString(learner.get("/v1/grammar?level=5").json["items"][0]["id"]);
}

QString SampleLocations::of(const QString &path) const
{
    const QString studied = QDate::currentDate().addDays(-4).toString(Qt::ISODate); // the seeded learner did
    const QHash<QString, QString> samples{
        {u":id"_s, path.startsWith(u"/words/"_s)   ? m_wordId
                   : path.contains(u"/grammar/"_s) ? m_grammarPointId
                                                   : m_wordbookId},
        {u":level"_s, u"n5"_s},
        {u":date"_s, studied},
        {u":milestone"_s, u"30"_s},
        {u":requestId"_s, u"00000000-0000-4000-8000-000000000000"_s},
        {u":file"_s, u"qt.txt"_s},
        {u":script"_s, u"katakana"_s},
        {u":scope"_s, u"confusables"_s},
    };
    QStringList segments = path.split(u'/');
    for (QString &segment : segments) {
        if (!segment.startsWith(u':'))
            continue;
        if (!samples.contains(segment))
            throw std::logic_error(qPrintable(u"no sample for a parameter of "_s + path));
        segment = samples.value(segment);
    }
    return segments.join(u'/');
}
