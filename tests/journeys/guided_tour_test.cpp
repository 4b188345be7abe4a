#include "app/ui/guide/tour/tour_controller.h"
#include "tests/support/main_window.h"
#include "tests/support/silent_player.h"

using namespace Qt::StringLiterals;

// A guided tour lies over what the user was doing, and leaves it as it was.
class GuidedTourTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init()
    {
        m_window = std::make_unique<MainWindow>(m_server, std::vector{silentSpeech()});
        m_window->signIn();
        QTRY_COMPARE(m_window->location(), u"/words"_s);
        QTRY_VERIFY(m_window->isSettled());
    }
    void cleanup() { m_window.reset(); }

    void showsExamplesAndFollowsTheControl()
    {
        start(demoTour());
        QTRY_VERIFY(isShown(0));
        m_window->takePictures(u"tour-words"_s);
        const QRectF before = state().rect;
        QVERIFY(!before.isEmpty());
        m_window->view().resize(1400, 700);
        QTRY_VERIFY(state().rect.left() > before.left());
        QTRY_COMPARE(state().rect, sceneRectOf(u"words.sort"_s));

        QVERIFY(m_window->click(u"tour-next"_s)); // elsewhere, and scrolled out of sight
        QTRY_VERIFY(isShown(1));
        m_window->takePictures(u"tour-quiz-settings"_s);
        QVERIFY(!state().rect.isEmpty());
        QCOMPARE(state().rect, sceneRectOf(u"quiz-settings.leech"_s));
        QVERIFY(m_window->click(u"tour-next"_s));
        QCOMPARE(m_window->location(), u"/words"_s);
        QVERIFY(!state().isRunning());
    }

private:
    static Tour demoTour()
    {
        return {{{u"/words"_s, u"words.sort"_s, "manual.wordsList.s5Title", "manual.wordsList.s5Body"},
                 {u"/settings/quiz"_s, u"quiz-settings.leech"_s, "manual.quizSettings.s11Title",
                  "manual.quizSettings.s11Body"}}};
    }
    void start(Tour tour) { m_window->container().notifier(tourControllerProvider).start(std::move(tour)); }
    TourState state() { return m_window->container().read(tourControllerProvider); }
    bool isShown(int index) { return state().index == index && !state().moving && m_window->find(u"tour-next"_s); }
    QRectF sceneRectOf(const QString &name)
    {
        const QQuickItem *control = TourAnchor::find(name, *m_window->find(u"tour-screens"_s));
        return control ? control->mapRectToScene(control->boundingRect()) : QRectF();
    }

    DevServer m_server;
    std::unique_ptr<MainWindow> m_window;
};

QTEST_MAIN(GuidedTourTest)
#include "guided_tour_test.moc"
