#pragma once
#include "api/idiom.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/records.h"

namespace IdiomKind {
Q_NAMESPACE
QML_ELEMENT
enum Value { All, Kanyouku, Kotowaza, Yojijukugo };
Q_ENUM_NS(Value)
} // namespace IdiomKind

// The idioms of a kind that a search finds, as far as they are loaded.
struct IdiomBrowseState
{
    Q_GADGET
    Q_PROPERTY(Records idioms READ idiomRecords)
    Q_PROPERTY(IdiomKind::Value kind MEMBER kind)
    Q_PROPERTY(bool hasMore READ hasMore)
    Q_PROPERTY(bool loadingMore MEMBER loadingMore)
    Q_PROPERTY(bool reloading MEMBER reloading)
    Records idiomRecords() const { return idioms; }

public:
    QList<IdiomResponse> idioms;
    int totalCount = 0; // on the backend, loaded or not
    IdiomKind::Value kind = IdiomKind::All;
    QString query;
    bool loadingMore = false;
    bool reloading = false; // another kind or search is on its way

    bool hasMore() const { return idioms.size() < totalCount; }
    bool operator==(const IdiomBrowseState &) const = default;
};

// The catalogue of idioms. It stays as the user left it; invalidated, it starts anew with all of them.
class IdiomBrowseViewModel : public AsyncNotifier<IdiomBrowseState>
{
    Q_OBJECT
public:
    Task<IdiomBrowseState> build() override;

    Q_INVOKABLE void search(const QString &text);
    Q_INVOKABLE void setKind(IdiomKind::Value kind);
    Q_INVOKABLE void loadMore();

private:
    // What the user asked for last, which may still be on its way.
    struct Choice
    {
        IdiomKind::Value kind = IdiomKind::All;
        QString query;
        bool operator==(const Choice &) const = default;
    };
    void choose(Choice choice);
    Task<IdiomPageResponse> page(Choice choice, int offset) const;
    Task<IdiomBrowseState> firstPage(Choice choice) const;
    Task<> reload();
    Task<> append();

    Choice m_asked;
    bool m_buildsAsked = false; // the next build keeps to the choice
    int m_generation = 0;       // pages for an older one are dropped
};
extern const NotifierProvider<IdiomBrowseViewModel> idiomBrowseViewModelProvider;

class IdiomBrowse : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    IdiomBrowse() : ProviderWatcher(watching(idiomBrowseViewModelProvider)) {}
};
