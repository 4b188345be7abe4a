#include "tests/journeys/every_tour.h"

class ToursInEnglishTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void everyStepShowsWhatItSpeaksOf()
    {
        const QStringList faults = EveryTour(AppLocale::en).faults();
        QVERIFY2(faults.isEmpty(), qPrintable(faults.join(u'\n')));
    }
};

QTEST_MAIN(ToursInEnglishTest)
#include "tours_in_english_test.moc"
