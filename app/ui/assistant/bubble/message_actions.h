#pragma once
#include "app/ui/assistant/view_model/assistant_state.h"
#include "platform/state/provider.h"
#include "platform/state/reply.h"

// What the clipboard and others get of a message: readings that are shown above the kanji aren't in it.
QString copyTextOf(const ChatMessage &row, ProviderContainer &container);

// Lets the learner tell what is wrong with a reply. True when a report was sent.
Task<bool> showAiReportSheet(ProviderContainer &container, AssistantRow row);

// What is done with a message, an AssistantRow, for QML: `MessageActions.copy(record)`. The user is told how it went.
class MessageActions : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to any object")
    QML_ATTACHED(MessageActions)
public:
    enum Rating { NoRating, Helpful, Unhelpful };
    Q_ENUM(Rating)

    using QObject::QObject;
    static MessageActions *qmlAttachedProperties(QObject *object) { return new MessageActions(object); }

    Q_INVOKABLE void copy(const QVariant &record) const;
    Q_INVOKABLE void share(const QVariant &record) const;
    Q_INVOKABLE Reply rate(const QVariant &record, Rating rating) const; // NoRating takes back what there is
    Q_INVOKABLE static Rating ratingOf(const QVariant &record, const QVariant &ratings); // the value of ReplyRatings
    Q_INVOKABLE Reply report(const QVariant &record) const;

    // These stay open when the list lets go of the row.
    Q_INVOKABLE Reply showPhoto(const QByteArray &bytes) const;
    Q_INVOKABLE Reply showEntry(const QVariant &evidence) const; // a DictionaryEvidence
};
