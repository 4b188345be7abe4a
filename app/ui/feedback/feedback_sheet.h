#pragma once
#include "app/ui/core/overlays.h"
#include "platform/state/action.h"
#include "platform/state/provider_watcher.h"

namespace FeedbackSheetKind {
Q_NAMESPACE
QML_ELEMENT
enum Value {
    Feedback, // on the program, with a topic if the user likes
    Report    // of somebody's shared wordbook
};
Q_ENUM_NS(Value)
} // namespace FeedbackSheetKind

// Lets the user write to us. True when it was sent. A report needs the wordbook that it is about.
Task<bool> showFeedbackSheet(std::shared_ptr<Overlays> overlays, FeedbackSheetKind::Value kind,
                             QString wordbookId = {});

// The same for QML: `FeedbackSheets.show(FeedbackSheetKind.Report, wordbook.id).then(screen, sent => …)`
class FeedbackSheets : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to any object")
    QML_ATTACHED(FeedbackSheets)
public:
    using QObject::QObject;
    static FeedbackSheets *qmlAttachedProperties(QObject *object) { return new FeedbackSheets(object); }
    Q_INVOKABLE Reply show(FeedbackSheetKind::Value kind, const QString &wordbookId = {}) const;
};

class FeedbackSheetViewModel : public ActionNotifier
{
    Q_OBJECT
public:
    // `category` is an Api.FeedbackRequestCategory, or undefined.
    Q_INVOKABLE Reply send(const QString &message, const QVariant &category);
    Q_INVOKABLE Reply report(const QString &wordbookId, const QString &reason);
};
extern const NotifierProvider<FeedbackSheetViewModel> feedbackSheetViewModelProvider;

PROVIDER_WATCHER(FeedbackSheetAction, feedbackSheetViewModelProvider);
