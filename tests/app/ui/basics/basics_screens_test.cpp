#include "l10n/locale_settings.h"
#include "tests/support/main_window.h"
#include "tests/support/silent_player.h"

using namespace Qt::StringLiterals;

class BasicsScreensTest : public QObject
{
    Q_OBJECT
    DevServer m_server;
    std::shared_ptr<SilentPlayer> m_player;
    std::unique_ptr<MainWindow> m_window;

private Q_SLOTS:
    void initTestCase()
    {
        m_window = std::make_unique<MainWindow>(m_server, std::vector{silentSpeech(m_player)});
        QTRY_COMPARE(m_window->location(), u"/login"_s);
        m_window->signIn();
        QTRY_VERIFY(m_window->router().showsTabs());
        m_window->router().go(u"/settings"_s);
        QVERIFY(m_window->click(u"settings-basics"_s));
    }

    void hub()
    {
        QTRY_COMPARE(m_window->location(), u"/settings/basics"_s);
        m_window->takePictures(u"basics"_s);
        for (const QString &row :
             {u"basics-hiragana"_s, u"basics-katakana"_s, u"basics-romaji"_s, u"basics-quiz-hiragana"_s,
              u"basics-quiz-katakana"_s, u"basics-quiz-confusables"_s, u"basics-quiz-romaji"_s}) {
            QVERIFY2(m_window->click(row), qPrintable(row));
            QTRY_VERIFY(m_window->location() != u"/settings/basics"_s);
            m_window->takePictures(row);
            if (row == u"basics-katakana"_s) {
                for (const QString &kana : {u"kana-cell-ネ"_s, u"kana-cell-ツ"_s}) {
                    QVERIFY(m_window->click(kana));
                    QTest::qWait(100);
                    m_window->takePictures(kana);
                    m_window->press(Qt::Key_Escape);
                }
            }
            m_window->press(Qt::Key_Escape);
            QTRY_COMPARE(m_window->location(), u"/settings/basics"_s);
        }
    }
};

QTEST_MAIN(BasicsScreensTest)
#include "basics_screens_test.moc"
