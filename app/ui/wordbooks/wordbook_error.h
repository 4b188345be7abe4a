#pragma once
#include "app/data/repositories/wordbook_repository.h"
#include "platform/state/failure.h"

// What a failure of an operation on wordbooks means, for QML.
class WordbookError : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    // That the name is taken, when that was the reason, else `fallback`.
    Q_INVOKABLE static QString message(const QVariant &failure, const QString &fallback)
    {
        return wordbookErrorMessage(failure.value<Failure>().cause(), fallback);
    }
};
