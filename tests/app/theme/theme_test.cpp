#include "app/theme/fonts.h"
#include "app/theme/theme.h"

#include <QFontInfo>
#include <QSignalSpy>
#include <QTest>

class ThemeTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase() { loadFonts(); }

    void aSwitchBlendsTheColours()
    {
        Theme theme(nullptr);
        theme.setMode(QStringLiteral("light"));
        QCOMPARE(theme.surface(), QColor(0xFFFFFFFF));
        QTest::qWait(0); // from here on something could be on screen

        QColor between;
        connect(&theme, &Theme::colorsChanged, this, [&] {
            const int red = theme.surface().red();
            if (red > 0x0A && red < 0xFF)
                between = theme.surface();
        });
        theme.setMode(QStringLiteral("dark"));
        QVERIFY(theme.dark());
        QCOMPARE(theme.surface(), QColor(0xFFFFFFFF));
        QTRY_COMPARE(theme.surface(), QColor(0xFF0A0A0A));
        QVERIFY(between.isValid());
        QCOMPARE(theme.accent(), TamiroColors::dark.accent);
    }

    void aSwitchBackHalfwayEndsInTheLastTheme()
    {
        Theme theme(nullptr);
        theme.setMode(QStringLiteral("light"));
        QTest::qWait(0);
        QSignalSpy shown(&theme, &Theme::colorsChanged);
        theme.setMode(QStringLiteral("dark"));
        QVERIFY(shown.wait());
        theme.setMode(QStringLiteral("light"));
        QTRY_COMPARE(theme.surface(), QColor(0xFFFFFFFF));
        theme.setReducedMotion(true);
        theme.setMode(QStringLiteral("dark"));
        QCOMPARE(theme.surface(), QColor(0xFF0A0A0A));
    }

    void listsOfDifferentLengthsAreNotBlended()
    {
        TamiroColors longer = TamiroColors::light;
        longer.ratingColors.append(Qt::red);
        QCOMPARE(TamiroColors::light.lerp(longer, 0.49).ratingColors, TamiroColors::light.ratingColors);
        QCOMPARE(TamiroColors::light.lerp(longer, 0.5).ratingColors, longer.ratingColors);
    }

    void everyWeightHasItsOwnFont()
    {
        Theme theme(nullptr);
        for (const QFont &style : {theme.bodyMedium(), theme.bodySmall(), theme.titleSmall(), theme.headlineLarge()}) {
            QCOMPARE(QFontInfo(style).family().left(13), QString(fontFamily));
            QCOMPARE(QFontInfo(style).weight(), int(style.weight()));
        }
    }

    void iconsHaveNames()
    {
        QCOMPARE(Theme::icon(QStringLiteral("search")), QString(QChar(0xEB1C)));
        QVERIFY(!Theme::icon(QStringLiteral("12-hours")).isEmpty()); // the first
        QVERIFY(!Theme::icon(QStringLiteral("zzz")).isEmpty());
        QTest::ignoreMessage(QtWarningMsg, "There is no icon \"serch\"");
        QCOMPARE(Theme::icon(QStringLiteral("serch")), QString());
    }
};

QTEST_MAIN(ThemeTest)
#include "theme_test.moc"
