#include "platform/async/background.h"
#include "platform/async/wait_for.h"

#include <QImage>
#include <QSemaphore>
#include <QTest>

#include <atomic>

class BackgroundTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt shares the work on large pictures out among threads, and waits for them.
    void busyThreadsLeaveTheWindowAlone()
    {
        const auto release = std::make_shared<QSemaphore>();
        const auto endedEarly = std::make_shared<std::atomic<int>>(0);
        QList<Task<>> jobs;
        for (int i = 0; i < backgroundThreads().maxThreadCount(); ++i)
            jobs << inBackground([=] { *endedEarly += !release->tryAcquire(1, 10'000); });
        QTRY_COMPARE(backgroundThreads().activeThreadCount(), jobs.size());
        QImage picture(2000, 2000, QImage::Format_RGB32);
        picture.fill(Qt::white);
        QVERIFY(!picture.convertToFormat(QImage::Format_RGB16).isNull());
        release->release(int(jobs.size()));
        for (const Task<> &job : jobs)
            waitFor(job);
        QCOMPARE(endedEarly->load(), 0);
    }
};

QTEST_GUILESS_MAIN(BackgroundTest)
#include "background_test.moc"
