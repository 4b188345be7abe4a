#pragma once
#include "app/data/repositories/wordbook_repository.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"
#include "platform/state/failure.h"

// For who finds that the wordbook on screen was deleted on another device: its pages close by themselves.
inline void tellIfGone(Overlays &overlays, const std::exception_ptr &failure)
{
    if (isWordbookGoneError(failure))
        overlays.showTamiroNotice(textOf("wordbooks.wordbookGone"));
}

// What a failure of an operation on wordbooks means, for QML.
class WordbookError : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    // That the name is taken or the wordbook deleted, when that was the reason, else `fallback`.
    Q_INVOKABLE static QString message(const QVariant &failure, const QString &fallback)
    {
        return wordbookErrorMessage(failure.value<Failure>().cause(), fallback);
    }
};
