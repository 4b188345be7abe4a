#include "tests/support/main_window.h"

// Where the window is too narrow for the sidebar, a bar below leads to the tabs and tells of waiting cards.
class NarrowWindowTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void theBarBelowLeadsToTheTabs()
    {
        const DevServer server;
        MainWindow window(server);
        QTRY_COMPARE(window.location(), u"/login"_s);
        window.signIn();
        QTRY_VERIFY(window.find(u"desktop-navigation-3"_s));
        window.view().resize(899, 820);
        QTRY_VERIFY(!window.find(u"desktop-navigation-3"_s));
        window.takePictures(u"narrow"_s);
        QTRY_VERIFY(window.find(u"navigation-badge"_s));
        LocaleSettings::instance().setLocale(AppLocale::en);
        QVERIFY(window.click(window.findText(u"Quiz"_s)));
        QTRY_COMPARE(window.location(), u"/quiz"_s);
        window.view().resize(900, 820);
        QTRY_VERIFY(window.find(u"desktop-navigation-3"_s));
    }
};

QTEST_MAIN(NarrowWindowTest)
#include "narrow_window_test.moc"
