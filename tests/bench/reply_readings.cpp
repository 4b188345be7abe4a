#include "app/domain/chat/inline_readings.h"
#include "tests/bench/bench.h"

#include <cstdio>

void benchReplyReadings()
{
    const QString text = QString(100'000, u'か') + u" 食べる(たべる)"_s;
    qsizetype removed = 0;
    const double time = shortestRun(
        [&] { removed = text.size() - withoutRedundantReadings(text, withWrittenReadings(text, {})).size(); });
    std::printf("removing readings from 100,000 kana without a break: %.1f ms (at most 16), %lld characters\n", time,
                removed);
}
