#pragma once
#include "l10n/text_key.h"

#include <QList>
#include <QString>

// A voice of the pack that reads Korean.
struct KoreanVoice
{
    QString id;
    TextKey label;

    static const QList<KoreanVoice> &all(); // that have a name; the pack holds six more
    static const KoreanVoice *byId(QStringView id);
    static bool isInPack(const QString &id);
};
