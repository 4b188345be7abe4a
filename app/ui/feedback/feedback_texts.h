#pragma once
#include "api/feedback.h"
#include "l10n/text_key.h"

// What the kinds, states and topics of feedback are called: `L10n.t(FeedbackTexts.kindLabel(item.kind))`.
class FeedbackTexts : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    // The choices to offer.
    Q_PROPERTY(QList<int> categories READ categories CONSTANT)
    Q_PROPERTY(QList<int> kinds READ kinds CONSTANT)
public:
    static QList<int> categories();
    static QList<int> kinds();

    Q_INVOKABLE static TextKey categoryLabel(int category);
    Q_INVOKABLE static TextKey kindLabel(int kind);
    Q_INVOKABLE static QString kindName(int kind); // in automation keys
    Q_INVOKABLE static TextKey statusLabel(int status);
    // What exactly an AuthoredFeedbackHistoryItem is about; empty when it doesn't say. The text of a survey takes the
    // value `days`.
    Q_INVOKABLE static TextKey detailLabel(const QVariant &item);
};
