#pragma once
#include "platform/recognition/text_recognizer.h"

#include <QVariantMap>

// What has come of a capture or a recognition.
struct Outcome
{
    QString status; // "ok", "empty", "error" or "cancelled"
    QString code;   // why
    QStringList lines;
    QString source = u"screen"_s; // or "image"
    QByteArray picture;           // what was read, as PNG
    QVariantList regions;         // of a profile

    QString text() const { return lines.join(u'\n'); }
};

Outcome errorOutcome(const QString &code);
Outcome cancelledOutcome();

// Without `plain` the lines stay as the recognizer wrote them.
Outcome outcomeOf(const QList<RecognizedLine> &lines, bool plain);

QVariantList lineMaps(const Outcome &outcome);
QVariantMap resultMap(const Outcome &outcome);
QVariantMap profileResultMap(const Outcome &outcome);
