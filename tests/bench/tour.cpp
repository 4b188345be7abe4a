#include "app/ui/guide/tour/tour_controller.h"
#include "tests/bench/bench.h"
#include "tests/support/main_window.h"
#include "tests/support/silent_player.h"

#include <cstdio>

// From "next" to the card on another screen: once with the control in view, once far down.
void benchTour()
{
    DevServer server;
    MainWindow window(server, {silentSpeech()});
    window.signIn();
    if (!QTest::qWaitFor([&] { return window.router().showsTabs() && window.isSettled(); }, 10000)) {
        std::printf("a step of a tour: nobody could sign in\n");
        return;
    }
    window.theme().setReducedMotion(false);

    const TourStep words{u"/words"_s, u"words.sort"_s, "tour.next", "tour.next"};
    const TourStep settings{u"/settings/quiz"_s, u"quiz-settings.leech"_s, "tour.next", "tour.next"};
    auto &controller = window.container().notifier(tourControllerProvider);
    const auto settled = [&] {
        return waitUntil([&] { return !window.container().read(tourControllerProvider).searching; });
    };
    controller.start({{words, settings, words, settings, words}});
    settled();
    double longest = 0;
    for (int step = 0; step < 4; ++step) {
        const auto next = [&] {
            controller.next();
            settled();
        };
        longest = std::max(longest, shortestRun(next, 1));
    }
    std::printf("a tour on another screen: at most %.0f ms until its card is there (aim: 600)\n", longest);
}
