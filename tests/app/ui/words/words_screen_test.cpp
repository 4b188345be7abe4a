#include "app/ui/words/pending_word_search.h"
#include "app/ui/words/words_list_view_model.h"
#include "tests/support/screen_window.h"

// The words tab as the learner uses it.
class WordsScreenTest : public QObject
{
    Q_OBJECT
    std::unique_ptr<DevServer> server;
    std::unique_ptr<ScreenWindow> window;

    void open(const std::string &email = "learner@tamiro.test")
    {
        window.reset();
        window = std::make_unique<ScreenWindow>(QStringLiteral("Tamiro.Words"), QStringLiteral("WordsScreen"), *server, email);
    }
    AsyncValue<WordsListState> state() { return window->container->read(wordsListViewModelProvider); }

    QQuickItem *row(int index)
    {
        if (!QTest::qWaitFor([&] { return !state().loading && state().value; }, 20000))
            throw std::runtime_error("no words came");
        return window->awaitItem(state().value.value().words.at(index).id.toLatin1());
    }
    void drag(QQuickItem *row, int distance) // and hold
    {
        const QPoint from = window->centre(row);
        QTest::mousePress(window.get(), Qt::LeftButton, {}, from);
        for (int step = 1; step <= 8; ++step) {
            held = from + QPoint(distance * step / 8, step / 4);
            QTest::mouseMove(window.get(), held);
        }
    }
    void release() { QTest::mouseRelease(window.get(), Qt::LeftButton, {}, held); }
    QPoint held;

private Q_SLOTS:
    void initTestCase() { server = std::make_unique<DevServer>(); }
    void cleanup() { window.reset(); server->forget(); }

    void look()
    {
        open();
        window->awaitItem("word-card-reveal");
        window->takePictures(QStringLiteral("words"));
        QTest::mouseMove(window.get(), {300, 220});
        window->click("word-card-reveal");
        QTest::mouseMove(window.get(), {300, 220});
        drag(row(3), 120);
        window->takePictures(QStringLiteral("words-swiping"));
        release();
        window->container->notifier(wordsListViewModelProvider).toggleMeaning();
        window->container->notifier(wordsListViewModelProvider).toggleReading();
        window->click("words-scope-toggle-button");
        window->awaitItem("word-scope-sheet-active");
        QTest::qWait(300);
        window->takePictures(QStringLiteral("words-sheet"));
        QTest::keyClick(window.get(), Qt::Key_Escape);
        QCOMPARE(window->warnings(), QString());
    }
    void lookAtNothing()
    {
        server->hold("/v1/words", 2);
        open("new@tamiro.test");
        QTest::qWait(400);
        window->takePictures(QStringLiteral("words-loading"));
        server->release();
        QTRY_VERIFY(!state().loading);
        QTest::qWait(300);
        window->takePictures(QStringLiteral("words-empty"));
        server->fail("/v1/words", 500, 20);
        window->click("words-refresh-button");
        QTRY_VERIFY(state().hasFailure());
        QTest::qWait(300);
        window->takePictures(QStringLiteral("words-failed"));
        QCOMPARE(window->warnings(), QString());
    }

    void sweepAWordAwayAndBack()
    {
        open();
        const QString id = row(2)->objectName();
        server->fail("/v1/words/" + id.toStdString() + "/mastered", 450);
        drag(row(2), 36); // too short
        release();
        QTest::qWait(50);
        QCOMPARE(row(2)->property("offset").toReal(), 0.);
        drag(row(2), 450);
        release();
        QTRY_COMPARE(window->notice(), textOf("words.masterFailed"));
        QTRY_COMPARE(row(2)->objectName(), id);
        QCOMPARE(row(2)->property("offset").toReal(), 0.);

        drag(row(2), 450);
        release();
        QTRY_COMPARE(server->received("/v1/words/" + id.toStdString() + "/mastered").size(), 2U);
        window->container->read(overlaysProvider)->open().first()->close(); // the notice covers the button
        window->click("words-scope-toggle-button");
        window->click("word-scope-sheet-mastered");
        QTRY_COMPARE(row(0)->objectName(), id);
        drag(row(0), 450);
        release();
        QTRY_VERIFY(state().value->words.first().id != id);
        QCOMPARE(window->warnings(), QString());
    }

    void searchForATagChosenBefore()
    {
        open();
        row(0);
        window->click("words-search-input");
        window->type("nothing like it");
        QVERIFY(state().value->query.isEmpty()); // not while typing
        QTest::keyClick(window.get(), Qt::Key_Return);
        QTRY_COMPARE(state().value->query, QStringLiteral("nothing like it"));
        window->click("search-clear");
        QTRY_VERIFY(state().value->query.isEmpty());

        window->container->notifier(pendingWordSearchProvider).ask(QStringLiteral("豊か"));
        QTRY_COMPARE(state().value->words.size(), 1);
        QCOMPARE(window->item("words-search-input")->property("text"), QStringLiteral("豊か"));
        QVERIFY(!window->container->read(pendingWordSearchProvider));
    }

    void fillTheViewButNotAgainstFailures()
    {
        const auto pages = [this] {
            const auto all = server->received("/v1/words");
            return std::ranges::count_if(all, [](const auto &request) {
                return request["target"].template get<std::string>().find("limit=30") != std::string::npos;
            });
        };
        open();
        row(0);
        QCOMPARE(pages(), 1);
        server->fail("/v1/words", 400);
        window->resize(1000, 2200); // more than a page
        QTRY_COMPARE(pages(), 2);
        QTRY_VERIFY(!state().value->isAppending);
        QTest::qWait(100);
        QCOMPARE(pages(), 2);
        QWheelEvent wheel({500, 500}, {500, 500}, {}, {0, -120}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(window.get(), &wheel);
        QTRY_COMPARE(state().value->words.size(), 60);
        QCOMPARE(pages(), 3);
    }
};

QTEST_MAIN(WordsScreenTest)
#include "words_screen_test.moc"
