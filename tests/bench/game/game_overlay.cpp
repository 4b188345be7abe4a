#include "app/main.h"
#include "app/native/game_ocr/game_ocr_bridge.h"
#include "app/theme/fonts.h"
#include "runner/game_windows.h"
#include "runner/host_window.h"
#include "tests/bench/bench.h"
#include "tests/support/find_item.h"
#include "tests/support/scripted_bridge.h"
#include "tests/support/x_screen.h"

#include <QGuiApplication>

#include <cstdio>

static GameVocabularySnapshot manyWords(qint64 revision)
{
    GameVocabularySnapshot words{.sequence = revision,
                                 .revision = revision,
                                 .phase = GameVocabularyPhase::ready,
                                 .code = u"found"_s,
                                 .sourceText = QString::number(revision)};
    for (int i = 0; i < 200; ++i)
        words.rows.append({.id = QString::number(revision * 1000 + i),
                           .term = u"食べる %1"_s.arg(i),
                           .reading = u"たべる"_s,
                           .meaning = u"먹다, 식사하다. 생활하다. "_s.repeated(i % 5 + 1)});
    words.total = int(words.rows.size());
    return words;
}

static OverlayWindow *overlay()
{
    for (QWindow *window : QGuiApplication::topLevelWindows()) {
        if (auto *overlay = qobject_cast<OverlayWindow *>(window))
            return overlay;
    }
    return nullptr;
}

static void draw()
{
    QCoreApplication::processEvents();
    overlay()->grabWindow();
}

static double longestStepOfScrolling()
{
    QQuickItem *list = findItem(overlay()->contentItem(), [](const QQuickItem &item) {
        return QByteArrayView(item.metaObject()->className()).startsWith("RecordList");
    });
    const double top = list->property("contentY").toReal();
    double longest = 0;
    for (int step = 0; step < 150; ++step) {
        longest = std::max(longest, shortestRun(
                                        [&] {
                                            list->setProperty("contentY", top + step * 60);
                                            draw();
                                        },
                                        1));
    }
    list->setProperty("contentY", top);
    draw();
    return longest;
}

static int run(int argc, char **argv)
{
    const XScreen xScreen;
    const QGuiApplication application(argc, argv);
    loadFonts();
    HostWindow window;
    window.show();
    const auto script = std::make_shared<Script>();
    ScriptedScreen screen(*script);
    QList<double> starts;
    for (int start = 0; start < 5; ++start) {
        GameWindows windows(window, &screen, &gameOverlayMain);
        const QTemporaryDir folder;
        Bridge bridge(folder.path(), {&screen, [] { return false; }, {}}, windows);
        const GameOcrBridge main(bridge.channels());
        waitFor(main.publishVocabulary(manyWords(1)));
        QElapsedTimer timer;
        timer.start();
        bool drawn = false;
        const auto shown = main.showOverlay();
        if (!waitUntil([] { return overlay() != nullptr; }))
            return 1;
        QObject::connect(
            overlay(), &QQuickWindow::frameSwapped, &application,
            [&] {
                if (!std::exchange(drawn, true))
                    starts << double(timer.nsecsElapsed()) / 1e6;
            },
            Qt::DirectConnection);
        if (!waitUntil([&] { return drawn; }))
            return 1;
        if (start == 4) {
            double longest = longestStepOfScrolling(); // of the quietest pass
            for (int pass = 0; pass < 4; ++pass)
                longest = std::min(longest, longestStepOfScrolling());
            std::printf(
                "the window above a game: %.0f ms from the call to its first frame, %.0f when it is made again; "
                "%.1f ms for the longest step of scrolling through 200 words (at most 16)\n",
                starts.first(), std::ranges::min(starts), longest);
            int revision = 1;
            const double change = shortestRun(
                [&] {
                    waitFor(main.publishVocabulary(manyWords(++revision)));
                    draw();
                },
                10);
            std::printf("200 new words above a game: %.1f ms until they are drawn\n", change);
        }
        bridge.shutDown();
    }
    return 0;
}

int main(int argc, char **argv) { return leaveProgram(run(argc, argv)); }
