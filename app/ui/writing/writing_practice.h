#pragma once
#include "platform/state/provider.h"

#include <QQmlEngine>

// Shows the sheet in which a word is traced. A finished practice counts for today.
Task<> practiseWriting(ProviderContainer &container, QString term, QString reading);

// The same for QML: `WritingPractice.open(word.term, word.reading)`.
class WritingPractice : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to any object")
    QML_ATTACHED(WritingPractice)
public:
    using QObject::QObject;
    static WritingPractice *qmlAttachedProperties(QObject *object) { return new WritingPractice(object); }

    Q_INVOKABLE void open(const QString &term, const QString &reading) const;
};
