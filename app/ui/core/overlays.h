#pragma once
#include "l10n/text_key.h"
#include "platform/state/provider.h"
#include "platform/state/reply.h"

#include <QColor>
#include <QPointF>
#include <QQmlComponent>
#include <QUrl>

class QQuickItem;

namespace TamiroNoticeVariant {
Q_NAMESPACE
QML_ELEMENT
enum Value { Info, Warning };
Q_ENUM_NS(Value)
} // namespace TamiroNoticeVariant

// One choice of a picker. `value` may be nothing (an invalid QVariant), which is a choice like any other.
class SegmentOption
{
    Q_GADGET
    QML_VALUE_TYPE(segmentOption)
    Q_PROPERTY(QVariant value MEMBER value)
    Q_PROPERTY(QString label MEMBER label)
    Q_PROPERTY(QString key MEMBER key)
public:
    QVariant value;
    QString label;
    QString key;
    bool operator==(const SegmentOption &) const = default;
};

// Texts and keys that are left empty take their usual values: `common.cancel`, "tamiro-confirm-accept" …
struct ConfirmOptions
{
    QString title;
    QString message;
    QString confirmLabel;
    QString cancelLabel;
    QString confirmKey;
    bool destructive = false;
    QString icon;
};

struct PromptOptions
{
    QString title;
    QString hintText;
    QString initialValue;
    int maxLength;
    QString inputKey;
    QString confirmLabel;
    QString confirmKey;
    QString cancelKey;
};

struct OptionPickerOptions
{
    QString title;
    QList<SegmentOption> options;
    QVariant value;
    QString description;
};

// A QML type by its module and name, such as qmlType("Tamiro.Feedback", "FeedbackSheet").
QUrl qmlType(const QString &module, const QString &name);

// What an overlay shows: a QML type, or a component that a screen declares. The latter closes with its
// screen.
struct OverlayContent
{
    OverlayContent(const QUrl &type, QVariantMap properties = {}) : type(type), properties(std::move(properties)) {}
    OverlayContent(QQmlComponent *component, QVariantMap properties = {})
        : component(component), properties(std::move(properties))
    {}
    QUrl type;
    QPointer<QQmlComponent> component;
    QVariantMap properties;
};

// One thing shown over the screen, and the answer that somebody waits for. An invalid answer means dismissed.
class Overlay : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(Kind kind MEMBER m_kind CONSTANT)
    Q_PROPERTY(QVariantMap placement MEMBER m_placement CONSTANT)
public:
    enum Kind { Notice, Popover, Dialog, BottomSheet };
    Q_ENUM(Kind)

    Overlay(Kind kind, OverlayContent content, QVariantMap placement, QObject *parent);

    Kind kind() const { return m_kind; }
    const QVariantMap &properties() const { return m_content.properties; }
    Task<QVariant> answer() const { return m_answer.task(); }

    Q_INVOKABLE void close(const QVariant &answer = {});

    // For the item that shows it, with which the overlay ends.
    Q_INVOKABLE QQuickItem *createContent(QQuickItem *parent);

Q_SIGNALS:
    void closed();

private:
    const Kind m_kind;
    OverlayContent m_content;
    const QVariantMap m_placement;
    const Completer<QVariant> m_answer;
    bool m_closed = false;
};

// Everything a container's screens show over themselves. C++ flows await the answers:
//
//     const auto overlays = ref.read(overlaysProvider);
//     if (co_await overlays->showTamiroConfirm({.title = …, .message = …, .confirmLabel = …}))
//
// QML calls the same operations on the attached type `Overlays` (overlays_attached.h). An `OverlayHost` shows
// them.
class Overlays : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QList<Overlay *> open READ open NOTIFY openChanged)
    Q_PROPERTY(Overlay *top READ top NOTIFY openChanged)             // of those that cover the screen
    Q_PROPERTY(bool coverScreen READ coverScreen NOTIFY openChanged) // a screen's shortcuts rest meanwhile
    Q_PROPERTY(QQuickItem *sidebarScope READ sidebarScope WRITE setSidebarScope NOTIFY sidebarScopeChanged)
public:
    // A notice replaces the one on screen, and stays when the screen below changes.
    void showTamiroNotice(const QString &message, TamiroNoticeVariant::Value variant = TamiroNoticeVariant::Info);
    Task<bool> showTamiroConfirm(ConfirmOptions options);
    // The trimmed text, never an empty one.
    Task<std::optional<QString>> showTamiroPrompt(PromptOptions options);
    // What the sheet closed with (`Overlays.close(result)` in its QML); invalid when it was dismissed.
    Task<QVariant> showTamiroBottomSheet(OverlayContent content, bool isScrollControlled = false,
                                         bool enableDrag = true);
    // No value when dismissed; a choice whose value is nothing gives a QVariant that isNull().
    Task<std::optional<QVariant>> showOptionPicker(OptionPickerOptions options);
    Task<QVariant> showDialog(OverlayContent content);
    // `anchor` is in window coordinates: as a rule where the user pressed.
    void showAnchoredPopover(const QPointF &anchor, OverlayContent content);
    void dismissAnchoredPopover();

    // Closes everything that covers the screen as dismissed, so that nobody waits for an answer for ever.
    void dismissAll();

    const QList<Overlay *> &open() const { return m_open; }
    Overlay *top() const;
    bool coverScreen() const { return top(); }
    QQuickItem *sidebarScope() const { return m_sidebarScope; }
    void setSidebarScope(QQuickItem *scope);

Q_SIGNALS:
    void opened(Overlay *overlay);
    void openChanged();
    void sidebarScopeChanged();

private:
    Overlay *show(Overlay::Kind kind, OverlayContent content, QVariantMap placement = {});
    void closeEvery(Overlay::Kind kind);

    QList<Overlay *> m_open;
    QPointer<QQuickItem> m_sidebarScope;
};

extern const Provider<std::shared_ptr<Overlays>> overlaysProvider;

// Whether the task went well. When it fails, the user is told, on whatever screen they are by then.
Task<bool> succeededOrTold(std::shared_ptr<Overlays> overlays, Task<> task, TextKey failure);
