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

// As the task. When it fails, the user is told why, or `otherwise`, on whatever screen they are by then.
template <typename T>
Task<T> orToldWhy(const Ref &ref, Task<T> task, TextKey otherwise)
{
    const auto text = [otherwise](const std::exception_ptr &failure) {
        return wordbookErrorMessage(failure, textOf(otherwise));
    };
    return orTold(ref.read(overlaysProvider), std::move(task), text);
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
