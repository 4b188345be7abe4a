#include "app/theme/fonts.h"
#include "app/theme/theme.h"
#include "l10n/locale_settings.h"
#include "tests/support/pale_texts.h"
#include "tests/support/source_path.h"

#include <QDir>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>
#include <QStyleHints>
#include <QTest>

// Shows every piece of the shared kit in each of its states, in both languages and themes. Any QML warning fails, and
// so does a text that is too pale to read; the pictures are for looking at, in the folder "pictures/gallery" of the
// build.
class GalleryTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase()
    {
        loadFonts();
        QGuiApplication::styleHints()->setUseHoverEffects(true); // off without a real screen
        QVERIFY(QDir().mkpath(pictures));
    }

    void page_data()
    {
        QTest::addColumn<QString>("file");
        const QDir gallery(sourcePath(u"tests/app/ui/core/gallery"_s));
        for (const QString &file : gallery.entryList({u"*Page.qml"_s}))
            if (file != QLatin1String("GalleryPage.qml"))
                QTest::newRow(qPrintable(file.chopped(8))) << gallery.filePath(file);
    }

    void page()
    {
        QFETCH(QString, file);
        s_warnings.clear();
        const auto before = qInstallMessageHandler(collect);

        QStringList pale;
        QQuickView view;
        view.engine()->addImportPath(u"qrc:/qml"_s);
        Theme &theme = Theme::of(*view.engine());
        theme.setReducedMotion(true);
        view.setSource(QUrl::fromLocalFile(file));
        view.show();
        view.requestActivate();
        if (view.rootObject() && QTest::qWaitForWindowActive(&view)) {
            if (auto *focused = view.rootObject()->property("focused").value<QQuickItem *>())
                focused->forceActiveFocus(Qt::TabFocusReason);
            if (auto *hovered = view.rootObject()->property("hovered").value<QQuickItem *>())
                QTest::mouseMove(&view, hovered->mapToScene(hovered->boundingRect().center()).toPoint());
            for (const auto locale : {AppLocale::ko, AppLocale::en}) {
                for (const char *mode : {"light", "dark"}) {
                    LocaleSettings::instance().setLocale(locale);
                    theme.setMode(QLatin1String(mode));
                    QCoreApplication::processEvents();
                    view.grabWindow().save(u"%1/%2-%3-%4.png"_s.arg(pictures, QLatin1String(QTest::currentDataTag()),
                                                                    AppLocaleUtils::languageCode(locale),
                                                                    QLatin1String(mode)));
                    pale += paleTexts(view);
                }
            }
        }
        const bool shown = view.rootObject();
        qInstallMessageHandler(before);
        QVERIFY2(s_warnings.isEmpty(), qPrintable(s_warnings.join(QLatin1Char('\n'))));
        QVERIFY(shown);
        QVERIFY2(pale.isEmpty(), qPrintable(pale.join(u'\n')));
    }

private:
    static void collect(QtMsgType type, const QMessageLogContext &, const QString &text)
    {
        if (type != QtDebugMsg && type != QtInfoMsg)
            s_warnings.append(text);
    }
    static inline QStringList s_warnings;
    const QString pictures = QCoreApplication::applicationDirPath() + u"/../pictures/gallery"_s;
};

QTEST_MAIN(GalleryTest)
#include "gallery_test.moc"
