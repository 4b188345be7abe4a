#include "runner/bridge/text_assembly.h"
#include "tests/support/dialogues.h"

#include <QPainter>
#include <QTest>

// What a learner's photo of a page becomes.
class PhotographedPageTest : public QObject
{
    Q_OBJECT
    const std::unique_ptr<TextRecognizer> recognizer = loadTextRecognizer();
    const StopFlag going = false;

    QStringList linesOfPhoto(const QStringList &written, double degrees) const
    {
        QImage page(1300, 80 + 50 * int(written.size()), QImage::Format_RGB32);
        page.fill(Qt::white);
        QPainter painter(&page);
        painter.setFont(dialogueFont(30));
        for (int i = 0; i < written.size(); ++i)
            painter.drawText(60, 80 + 50 * i, written.at(i));
        painter.end();
        const QImage photo = page.transformed(QTransform().rotate(degrees), Qt::SmoothTransformation);
        return assembledLines(recognizer->recognizePhoto(photo, going), false);
    }

private Q_SLOTS:
    // Askew, a long line is as high as two, and the kana above it seem to be small.
    void keepsKanaAboveALongerLine()
    {
        const QStringList written{u"おはようございます"_s,
                                  u"昨日は友達と一緒に新しい図書館へ行って、夕方まで日本語を勉強しました。"_s,
                                  u"さようなら"_s};
        for (const double degrees : {-4.0, 2.0, 4.0})
            QCOMPARE(linesOfPhoto(written, degrees), written);
    }
};

QTEST_MAIN(PhotographedPageTest)
#include "photographed_page_test.moc"
