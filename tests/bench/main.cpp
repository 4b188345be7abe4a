#include "tests/bench/bench.h"

#include <QGuiApplication>

#include <cstdio>

namespace {

struct Part
{
    const char *name;
    void (*measure)();
};

constexpr Part parts[]{{"startup", benchStartup},
                       {"conversations", benchConversations},
                       {"decoding", benchDecoding},
                       {"reply_drawing", benchReplyDrawing},
                       {"reply_readings", benchReplyReadings},
                       {"streamed_reply", benchStreamedReply},
                       {"study", benchStudy},
                       {"scan", benchScan},
                       {"kana_texts", benchKanaTexts},
                       {"game_profiles", benchGameProfiles},
                       {"game_reading", benchGameReading},
                       {"tour", benchTour},
                       {"voices", benchVoices},
                       {"word_list", benchWordList},
                       {"many_words", benchManyWords},
                       {"long_conversation", benchLongConversation},
                       {"long_replies", benchLongReplies},
                       {"writing", benchWriting},
                       {"recognition", benchRecognition},
                       {"random_use", benchRandomUse},
                       // These take minutes each.
                       {"killed_voices", benchKilledVoices},
                       {"killed_conversations", benchKilledConversations},
                       {"killed_profiles", benchKilledProfiles}};

bool areKnown(const QStringList &wanted)
{
    QStringList known;
    for (const Part &part : parts)
        known << QLatin1String(part.name);
    for (const QString &name : wanted) {
        if (!known.contains(name)) {
            std::fprintf(stderr, "There is no part \"%s\". These are known: %s\n", qPrintable(name),
                         qPrintable(known.join(u' ')));
            return false;
        }
    }
    return true;
}

} // namespace

// Measures the parts that are named, or all.
int main(int argc, char **argv)
{
    std::setvbuf(stdout, nullptr, _IONBF, 0); // each result is there at once, also in a file
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    const QGuiApplication application(argc, argv);
    const QStringList wanted = QCoreApplication::arguments().sliced(1);
    if (!areKnown(wanted))
        return 2;
    for (const Part &part : parts) {
        if (wanted.isEmpty() || wanted.contains(QLatin1String(part.name)))
            part.measure();
    }
}
