#include "app/domain/survey/survey.h"

#include <QTest>

class SurveyTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void aSurveyIsPutOffForHalfADay()
    {
        const auto at = [](const char *time) { return *DateTime::fromText(std::string_view(time)); };
        const DateTime dismissed = at("2026-03-05T10:00:00"); // local time, nine hours ahead
        QVERIFY(isPutOff(dismissed, at("2026-03-05T01:00:00Z")));
        QVERIFY(isPutOff(dismissed, at("2026-03-05T12:59:59.999999Z")));
        QVERIFY(!isPutOff(dismissed, at("2026-03-05T13:00:00Z")));
        QVERIFY(!isPutOff(dismissed, at("2026-03-05T00:59:59Z"))); // the clock was set back
    }
};

QTEST_GUILESS_MAIN(SurveyTest)
#include "survey_test.moc"
