#include "api/word.h"
#include "tests/bench/bench.h"

#include <cstdio>

static WordListResponse pageOfWords(int count)
{
    WordListResponse page{.totalCount = count};
    for (int i = 0; i < count; ++i) {
        const auto time = DateTime::fromMicrosecondsSinceEpoch(1'741'482'000'123'456 + i * 1'000'003LL);
        page.words.append({.createdAt = time,
                           .dictionaryEntryId = u"0b6f1d2e-7a43-4c55-9f0e-%1"_s.arg(i, 12),
                           .id = u"1c6f1d2e-7a43-4c55-9f0e-%1"_s.arg(i, 12),
                           .jlptLevel = i % 5 + 1,
                           .meaning = u"먹다, 식사하다"_s,
                           .partOfSpeech = u"Ichidan verb"_s,
                           .reading = u"たべる"_s,
                           .tags = {u"동사"_s, u"food"_s},
                           .term = u"食べる"_s,
                           .updatedAt = time,
                           .userId = u"2d6f1d2e-7a43-4c55-9f0e-000000000001"_s});
    }
    return page;
}

void benchDecoding()
{
    const QByteArray text = jsonText(toJson(pageOfWords(1000)));
    const double parse = shortestRun([&] { return Json::parse(text.begin(), text.end()); });
    const double decode = shortestRun([&] { return WordListResponse::fromJson(parseJson(text)); });
    std::printf("a page of 1,000 words: %.1f ms to decode, %.1f ms of it to parse; %.2f times (at most 3)\n", decode,
                parse, decode / parse);
}
