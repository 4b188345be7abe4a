#pragma once
#include "app/routing/nav_guard.h"
#include "app/routing/page_model.h"
#include "app/routing/route.h"
#include "platform/state/provider.h"
#include "platform/state/reply.h"

#include <map>

// Which screens are open, and how one gets from one to the next. There are three layers: pages that stand alone (the
// entry screens), the tab shell with a stack of pages for each tab, and pages that lie over the shell.
class Router : public QObject, public KeptAlive
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("reached through Navigator")
    Q_PROPERTY(PageModel *alone READ alone CONSTANT)
    Q_PROPERTY(PageModel *overTabs READ overTabs CONSTANT)
    Q_PROPERTY(bool showsTabs READ showsTabs NOTIFY changed)
    Q_PROPERTY(int currentTab READ currentTab NOTIFY changed)
    Q_PROPERTY(QString location READ location NOTIFY changed)
public:
    // Gives the location to show in place of a path, or nothing.
    using Guard = std::function<QString(const QString &path)>;
    explicit Router(Guard guard, const std::vector<Route> &routes = routeTable());
    ~Router() override;

    PageModel *alone() { return &m_alone; }
    PageModel *overTabs() { return &m_overTabs; }
    bool showsTabs() const { return m_showsTabs; }
    int currentTab() const { return m_tab; }
    QString location() const;
    Q_INVOKABLE PageModel *tabPages(int tab);
    Q_INVOKABLE bool hasTab(int tab) const;
    // Whether there is a page for this location.
    Q_INVOKABLE bool knows(const QString &location) const { return find(location, {}).has_value(); }

    // Opens a location with everything that lies below it, in place of what is open.
    Q_INVOKABLE void go(const QString &location, const QVariant &extra = {});
    // Opens a screen on top; the task ends with what the screen was closed with, or nothing when it was replaced.
    Task<QVariant> push(QString location, QVariant extra = {});
    // Leads the page on top to another location. Its screen stays when it shows that one too: only its properties
    // change.
    Q_INVOKABLE void replace(const QString &location, const QVariant &extra = {});
    // Opens a screen in place of the one on top.
    Q_INVOKABLE void pushReplacement(const QString &location, const QVariant &extra = {});
    // Closes the page on top, if there is one below it.
    Q_INVOKABLE bool pop(const QVariant &result = {});
    Q_INVOKABLE bool canPop() const;
    // Shows a tab as it was left; the current one returns to its root, if its screen's leave guard agrees.
    Task<> selectTab(int tab);
    // Asks the guard again for the present location.
    void refresh();

    NavGuardSlot &navGuards() { return m_navGuards; }

Q_SIGNALS:
    void changed();
    // The guard has taken the user elsewhere: nothing of the old screens may stay open.
    void replaced();
    void tabEntered(int tab);

private:
    struct Destination
    {
        const Route *route;
        RouteMatch match;
        QString location;
    };
    std::optional<Destination> find(const QString &location, const QVariant &extra) const;
    std::optional<Destination> resolve(QString location, QVariant extra) const;
    QList<Page> stackOf(const Destination &destination, Route::Place place, const PageModel &present);
    Page pageFor(const Destination &destination);
    void open(const Destination &destination);
    void show(PageModel &model, const QList<Page> &pages);
    void replaceTop(const QString &location, const QVariant &extra, bool keepsScreen);
    PageModel &top();
    const PageModel &top() const { return const_cast<Router *>(this)->top(); }

    const Guard m_guard;
    const std::vector<Route> &m_routes;
    PageModel m_alone;
    PageModel m_overTabs;
    std::map<int, std::unique_ptr<PageModel>> m_tabs;
    bool m_showsTabs = false;
    int m_tab = 0;
    int m_nextPage = 1;
    QHash<int, Completer<QVariant>> m_results;
    NavGuardSlot m_navGuards;
};

extern const Provider<std::shared_ptr<Router>> routerProvider;
