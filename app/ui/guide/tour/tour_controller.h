#pragma once
#include "l10n/text_key.h"
#include "platform/state/provider.h"
#include "platform/state/provider_watcher.h"

#include <QRectF>

// One thing that a tour explains: a screen, and mostly a control on it.
struct TourStep
{
    Q_GADGET
    Q_PROPERTY(QString route MEMBER route CONSTANT)
    Q_PROPERTY(TextKey title MEMBER title CONSTANT)
    Q_PROPERTY(TextKey body MEMBER body CONSTANT)
public:
    QString route;    // of the screen
    QString anchorId; // the TourAnchor of the control; empty for the screen as a whole
    TextKey title;
    TextKey body;
    bool operator==(const TourStep &) const = default;
};

struct Tour
{
    QList<TourStep> steps;
    bool live = false; // over the user's own data, in place of examples
    bool operator==(const Tour &) const = default;
};

struct TourState
{
    Q_GADGET
    Q_PROPERTY(bool running READ isRunning CONSTANT)
    Q_PROPERTY(TourStep step READ step CONSTANT)
    Q_PROPERTY(int index MEMBER index CONSTANT)
    Q_PROPERTY(int count READ count CONSTANT)
    Q_PROPERTY(QRectF rect MEMBER rect CONSTANT)
    Q_PROPERTY(bool moving MEMBER moving CONSTANT)
public:
    std::shared_ptr<const Tour> tour = {}; // none while no tour runs; each start has one of its own
    int index = 0;
    QRectF rect = {};    // of the step's control in the window; empty while it isn't known
    bool moving = false; // to another screen
    QString demoUserId = QStringLiteral("demo-user");

    bool isRunning() const { return tour != nullptr; }
    int count() const { return tour ? int(tour->steps.size()) : 0; }
    TourStep step() const { return tour ? tour->steps.value(index) : TourStep(); }
    bool operator==(const TourState &) const = default;
};

// Leads through the steps of a tour.
class TourController : public Notifier<TourState>
{
    Q_OBJECT
public:
    TourState build() override;

    void start(Tour tour, const QString &returnRoute = QStringLiteral("/words"),
               const QString &demoUserId = QStringLiteral("demo-user"));
    Q_INVOKABLE void next(); // after the last step, the tour is over
    Q_INVOKABLE void prev();
    Q_INVOKABLE void finish();
    void abandon(); // the user is elsewhere already
};
extern const NotifierProvider<TourController> tourControllerProvider;

class TourWatcher : public ProviderWatcher
{
    Q_OBJECT
    QML_NAMED_ELEMENT(GuidedTour)
public:
    TourWatcher() : ProviderWatcher(watching(tourControllerProvider)) {}
};
