#include "app/data/local/locale_controller.h"
#include "app/ui/words/words_list_view_model.h"
#include "l10n/texts.h"
#include "tests/support/main_window.h"

// A word's life, from the search that finds nothing to the day it is deleted. On the way the backend fails: what the
// user has typed stays, and the second try succeeds.
class WordsJourneyTest : public QObject
{
    Q_OBJECT
    DevServer server;
    std::unique_ptr<MainWindow> window;

    QString textIn(const QString &field) { return window->find(field)->property("text").toString(); }
    QList<WordResponse> listed()
    {
        const auto list = window->container().read(wordsListViewModelProvider);
        return list.value && !list.loading ? list.value->words : QList<WordResponse>();
    }
    bool lists(const QString &id)
    {
        return std::ranges::any_of(listed(), [&](const WordResponse &word) { return word.id == id; });
    }
    void choose(const QString &scope)
    {
        QVERIFY(window->click(u"words-scope-toggle-button"_s));
        QVERIFY(window->click(u"word-scope-sheet-"_s + scope));
        QTRY_VERIFY(!window->find(u"word-scope-sheet-"_s + scope));
        QTRY_VERIFY(!listed().isEmpty());
    }
    void search(const QString &text)
    {
        QVERIFY(window->replaceText(u"words-search-input"_s, text));
        window->press(Qt::Key_Return);
    }
    // Presses a button whose request fails.
    void pressInVain(const QString &button, const std::string &method, const std::string &path,
                     const QString &complaint)
    {
        server.fail(path, 500, 1, {}, method);
        QVERIFY(window->click(button));
        read(complaint);
    }
    // Waits for a notice and clicks it away: it lies over the header.
    void read(const QString &notice)
    {
        QTRY_VERIFY(window->findText(notice));
        QVERIFY(window->click(window->findText(notice)));
        QTRY_VERIFY(!window->findText(notice));
    }

private Q_SLOTS:
    void aWordsLife_data()
    {
        QTest::addColumn<AppLanguage>("language");
        QTest::addColumn<QString>("meaning");
        QTest::newRow("ko") << AppLanguage::ko << u"바다의 큰 동물"_s;
        QTest::newRow("en") << AppLanguage::en << u"a big animal of the sea"_s;
    }
    void aWordsLife()
    {
        QFETCH(AppLanguage, language);
        QFETCH(QString, meaning);
        window = std::make_unique<MainWindow>(server);
        QTRY_COMPARE(window->location(), u"/login"_s);
        window->container().notifier(localeProvider).setLanguage(language).detach();
        window->signIn();
        QTRY_VERIFY(!listed().isEmpty());

        search(u"鯨"_s);
        QTRY_VERIFY(window->findText(textOf("words.noWords")));
        QVERIFY(window->click(u"search-clear"_s));
        QTRY_VERIFY(!listed().isEmpty());

        QVERIFY(window->click(u"words-add-button"_s));
        QVERIFY(window->click(u"add-word-sheet-manual"_s));
        QTRY_VERIFY(window->find(u"word-search-input"_s));
        server.fail("/v1/dictionary", 400);
        window->type(u"kujira"_s);
        window->press(Qt::Key_Return);
        QTRY_VERIFY(window->find(u"word-search-failed"_s));
        QCOMPARE(textIn(u"word-search-input"_s), u"kujira"_s);
        QVERIFY(window->click(u"word-search-retry-button"_s));
        QTRY_VERIFY(window->find(u"word-search-result-0"_s));
        window->press(Qt::Key_Down);
        window->press(Qt::Key_Return);
        QVERIFY(window->replaceText(u"word-form-meaning-input"_s, meaning));
        pressInVain(u"word-form-submit"_s, "POST", "/v1/words", textOf("words.createFailed"));
        QCOMPARE(textIn(u"word-form-meaning-input"_s), meaning);
        QVERIFY(window->click(u"word-form-submit"_s));
        read(textOf("words.wordAdded"));
        QTRY_COMPARE(listed().value(0).meaning, meaning);
        const QString id = listed().at(0).id;

        QVERIFY(window->click(id));
        QVERIFY(window->click(u"word-edit-button"_s));
        QVERIFY(window->replaceText(u"word-form-notes-input"_s, u"水族館"_s));
        pressInVain(u"word-form-submit"_s, "PATCH", "/v1/words/{id}", textOf("wordDetail.updateFailed"));
        QCOMPARE(textIn(u"word-form-notes-input"_s), u"水族館"_s);
        QVERIFY(window->click(u"word-form-submit"_s));
        read(textOf("words.wordUpdated"));

        pressInVain(u"word-mastered-button"_s, "PATCH", "/v1/words/{id}/mastered", textOf("words.masterFailed"));
        QVERIFY(window->click(u"word-mastered-button"_s));
        QTRY_VERIFY(!lists(id));
        window->router().go(u"/words"_s);
        choose(u"mastered"_s);
        QCOMPARE(listed().at(0).notes, u"水族館"_s);

        QVERIFY(window->click(id));
        QTRY_VERIFY(window->findText(textOf("wordDetail.unmarkMastered")));
        QVERIFY(window->click(u"word-mastered-button"_s));
        QTRY_VERIFY(!lists(id));
        QTRY_VERIFY(window->findText(textOf("wordDetail.markMastered")));
        window->router().go(u"/words"_s);
        choose(u"active"_s);
        QVERIFY(lists(id));

        QVERIFY(window->click(id));
        QVERIFY(window->click(u"word-edit-button"_s));
        QVERIFY(window->click(u"word-delete-button"_s));
        pressInVain(u"tamiro-confirm-accept"_s, "DELETE", "/v1/words/{id}", textOf("wordDetail.deleteFailed"));
        QVERIFY(window->click(u"word-delete-button"_s));
        QVERIFY(window->click(u"tamiro-confirm-accept"_s));
        QTRY_COMPARE(window->location(), u"/words"_s);
        QVERIFY(!lists(id));
        search(u"鯨"_s);
        QTRY_VERIFY(window->findText(textOf("words.noWords")));
        window.reset();
    }
};

QTEST_MAIN(WordsJourneyTest)
#include "words_journey_test.moc"
