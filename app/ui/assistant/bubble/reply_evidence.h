#pragma once
#include "app/data/chat/commons_images.h"
#include "app/ui/assistant/view_model/assistant_state.h"

// What the blocks under a reply load when they are shown.

// The examples of a dictionary entry.
extern const FutureProvider<Records, QString> entryExamplesProvider;

// Pictures on Wikimedia Commons, by what they are searched by, and one of them by its title. No value: that failed.
extern const FutureProvider<std::optional<Records>, QString> commonsSearchProvider;
extern const FutureProvider<std::optional<CommonsThumbnail>, QString> commonsPictureProvider;

// For QML: what a reply, an AssistantRow, says about pictures.
class ReplyPictures : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    // Those on Commons that its sources and its text link to; three at most.
    Q_INVOKABLE static Records linkedIn(const QVariant &record);
    // What it suggests to search for there, or nothing.
    Q_INVOKABLE static QString suggestionIn(const QVariant &record);
    // The search engine's page of pictures.
    Q_INVOKABLE static QUrl searchPage(const QString &query);
};
