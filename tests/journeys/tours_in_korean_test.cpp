#include "tests/journeys/every_tour.h"

class ToursInKoreanTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void everyStepShowsWhatItSpeaksOf()
    {
        const QStringList faults = EveryTour(AppLocale::ko).faults();
        QVERIFY2(faults.isEmpty(), qPrintable(faults.join(u'\n')));
    }
};

QTEST_MAIN(ToursInKoreanTest)
#include "tours_in_korean_test.moc"
