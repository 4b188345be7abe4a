#include "platform/desktop/upright_picture.h"

#include <QBuffer>
#include <QTest>

class UprightPictureTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void isReadTurnedAndNoLargerThanAskedFor()
    {
        // What a camera writes: the sensor's picture, and that it was held upright.
        static constexpr char turned[] = "\xff\xe1\x00\x22"
                                         "Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0";
        QImage sensor(1600, 1200, QImage::Format_Grayscale8);
        sensor.fill(Qt::white);
        QBuffer file;
        file.open(QIODevice::ReadWrite);
        QVERIFY(sensor.save(&file, "JPEG"));
        file.buffer().insert(2, turned, 36);

        file.seek(0);
        QCOMPARE(uprightPicture(file, 400).size(), QSize(300, 400));
        file.seek(0);
        QCOMPARE(uprightPicture(file, 10'000, 480'000).size(), QSize(600, 800));
    }

    void aLargeDrawingIsReadScaledDown()
    {
        QImage drawing(8000, 6000, QImage::Format_Grayscale8);
        drawing.fill(Qt::white);
        QBuffer file;
        file.open(QIODevice::ReadWrite);
        QVERIFY(drawing.save(&file, "PNG"));
        file.seek(0);
        QCOMPARE(uprightPicture(file, 400).size(), QSize(400, 300));
    }

    void whatIsNoPictureFails()
    {
        QBuffer text;
        text.setData("no picture");
        text.open(QIODevice::ReadOnly);
        QVERIFY_THROWS_EXCEPTION(std::exception, uprightPicture(text, 100));
    }
};

QTEST_GUILESS_MAIN(UprightPictureTest)
#include "upright_picture_test.moc"
