#include "app/data/services/openai/responses_stream_reducer.h"
#include "tests/bench/bench.h"

#include <cstdio>

// The data of each event: small pieces of text, and then the whole of it once more.
static QByteArrayList longReply()
{
    const QByteArray piece = "食べるは「먹다」という意味です。";
    QByteArrayList events;
    QByteArray text;
    for (int i = 0; i < 30'000; ++i) {
        events << R"({"type":"response.output_text.delta","item_id":"msg_0123456789abcdef0123456789abcdef",)"
                  R"("output_index":1,"content_index":0,"sequence_number":)" +
                      QByteArray::number(i) + R"(,"delta":")" + piece + "\"}";
        text += piece + piece + piece;
    }
    return events << R"({"type":"response.completed","response":{"output":[{"type":"message","content":[)"
                     R"({"type":"output_text","annotations":[],"text":")" +
                         text + "\"}]}]}}";
}

void benchStreamedReply()
{
    const QByteArrayList events = longReply();
    const QByteArray body = "data: " + events.join("\n\ndata: ") + "\n\n";
    const double parse = shortestRun(
        [&] {
            for (const QByteArray &event : events)
                (void)Json::parse(event.begin(), event.end());
        },
        10);
    const double read = shortestRun(
        [&] {
            SseDecoder decoder;
            ResponsesStreamReducer reducer({}, u"question"_s, false);
            for (qsizetype at = 0; at < body.size(); at += 1024) {
                for (const SseEvent &event :
                     decoder.add(QByteArrayView(body).sliced(at, std::min<qsizetype>(1024, body.size() - at))))
                    reducer.add(event);
            }
            if (!reducer.isDone())
                std::puts("the reply was not read to its end");
        },
        10);
    std::printf(
        "a reply of %.1f MB in pieces of 1 KB: %.0f ms to read, %.0f ms of it to parse; %.2f times (at most 2)\n",
        double(body.size()) / 1e6, read, parse, read / parse);
}
