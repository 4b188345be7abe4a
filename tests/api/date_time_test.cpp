/*
 * Checks how DateTime reads date texts, writes them and compares times. texts() runs once for each
 * row of texts_data(), and the name of the row is itself the text to read.
 */
#include "api/date_time.h"

#include <QTest>

class DateTimeTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void texts_data()
    {
        QTest::addColumn<QString>("written"); // empty: not a date
        const auto row = [](const char *text, const char *written) {
            QTest::newRow(text) << QString::fromLatin1(written);
        };
        row("2025-03-09T01:02:03.123456Z", "2025-03-09T01:02:03.123456Z");
        // Digits beyond microseconds are cut, not rounded, and microseconds of zero leave three
        // digits.
        row("2025-03-09T01:02:03.120000999Z", "2025-03-09T01:02:03.120Z");
        row("2025-03-09T01:02:03.5z", "2025-03-09T01:02:03.500Z");
        row("2025-03-09 01:02", "2025-03-09T01:02:00.000");
        row("2025-03-09", "2025-03-09T00:00:00.000");
        // An offset is converted to UTC and may change the day: 00:30 at +09:00 is 15:30 on the
        // day before.
        row("2025-03-09T00:30:00+09:00", "2025-03-08T15:30:00.000Z");
        row("2024-12-31T23:30-0130", "2025-01-01T01:00:00.000Z");
        row("1969-12-31T23:59:59.999999Z", "1969-12-31T23:59:59.999999Z");
        row("2024-02-29", "2024-02-29T00:00:00.000");
        for (const char *bad :
             {"", "2025", "2025-02-29", "2025-13-01", "2025-03-09T", "2025-03-09T25:00", "2025-03-09T01:02:03.Z",
              "2025-03-09T01:02:03Zx", "2025-03-09T01:02:03+", "2025-03-09 soon", "-025-03-09", "2025-+3-09"})
            row(bad, "");
    }
    void texts()
    {
        const auto time = DateTime::fromText(std::string_view(QTest::currentDataTag()));
        QTEST(time ? time->toText() : QString(), "written");
        // Reading the written text must give the same time again.
        if (time)
            QCOMPARE(DateTime::fromText(time->toText()), time);
    }

    // The tests run in Korean time, nine hours ahead.
    void localTimesAndUtc()
    {
        const auto local = *DateTime::fromText("2025-03-09T08:00:00.000001");
        const auto utc = *DateTime::fromText("2025-03-08T23:00:00.000002Z");
        // Local 08:00 is 23:00 UTC on the day before, so the two differ by one microsecond.
        QVERIFY(local.isBefore(utc));
        QVERIFY(!utc.isBefore(local));
        QCOMPARE(local.date(), QDate(2025, 3, 9));
        QCOMPARE(utc.date(), QDate(2025, 3, 8));
        // QDateTime holds milliseconds, so that microsecond is lost and both become equal.
        QCOMPARE(local.toQDateTime().toMSecsSinceEpoch(), utc.toQDateTime().toMSecsSinceEpoch());
        QCOMPARE(DateTime(local.toQDateTime()).toText(), u"2025-03-09T08:00:00.000"_s);
        QCOMPARE(DateTime(utc.toQDateTime()).toText(), u"2025-03-08T23:00:00.000Z"_s);
        QVERIFY(!DateTime::now().isBefore(utc));
    }
};

QTEST_GUILESS_MAIN(DateTimeTest)
#include "date_time_test.moc"
