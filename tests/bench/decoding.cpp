#include "api/word.h"
#include "tests/bench/bench.h"

#include <cstdio>

static WordListResponse pageOfWords(int count)
{
    WordListResponse page{.totalCount = count};
    for (int i = 0; i < count; ++i) {
        const auto time = DateTime::fromMicrosecondsSinceEpoch(1'741'482'000'123'456 + i * 1'000'003LL);
        page.words.append({.createdAt = time,
                           .dictionaryEntryId = QStringLiteral("0b6f1d2e-7a43-4c55-9f0e-%1").arg(i, 12),
                           .id = QStringLiteral("1c6f1d2e-7a43-4c55-9f0e-%1").arg(i, 12),
                           .jlptLevel = i % 5 + 1,
                           .meaning = QStringLiteral("먹다, 식사하다"),
                           .partOfSpeech = QStringLiteral("Ichidan verb"),
                           .reading = QStringLiteral("たべる"),
                           .tags = {QStringLiteral("동사"), QStringLiteral("food")},
                           .term = QStringLiteral("食べる"),
                           .updatedAt = time,
                           .userId = QStringLiteral("2d6f1d2e-7a43-4c55-9f0e-000000000001")});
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
