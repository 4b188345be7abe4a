#include "tests/bench/bench.h"

#include <QGuiApplication>

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    const QGuiApplication application(argc, argv);
    benchStartup(QCoreApplication::applicationDirPath());
    benchConversations(QCoreApplication::applicationDirPath());
    benchDecoding();
    benchReplyDrawing();
    benchReplyReadings();
    benchStreamedReply();
    benchStudy();
    benchScan();
    benchKanaTexts();
    benchGameProfiles();
    benchGameReading(QCoreApplication::applicationDirPath());
    benchTour();
    benchVoices();
    benchWordList();
    benchManyWords();
    benchLongConversation();
    benchLongReplies();
    benchWriting();
    benchRecognition();
    benchRandomUse(QCoreApplication::applicationDirPath());
}
