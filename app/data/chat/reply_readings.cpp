#include "app/data/chat/reply_readings.h"

#include "app/data/chat/ai_chat_settings.h"
#include "app/data/repositories/dictionary_repository.h"
#include "app/domain/chat/inline_readings.h"
#include "app/domain/words/kanji.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;
using FoundWords = QMap<QString, QList<DictionaryResult>>;

static constexpr int maxRuns = 100;
static constexpr int maxRunLength = 160;
static constexpr int maxWordLength = 12;

static Task<QList<ChatReading>> readingsOf(Ref ref, QString text)
{
    if (!ref.watch(aiChatSettingsProvider, &AiChatSettings::useAi))
        co_return QList<ChatReading>();
    const auto repository = std::make_shared<ChatReadingsRepository>(ref.watch(dictionaryRepositoryProvider));
    const QList<ChatReading> readings = co_await repository->readings(text);
    ref.keepAlive();
    co_return readings;
}
constinit const FutureProvider<QList<ChatReading>, QString> chatReadingsProvider{
    [](Ref ref, const QString &text) { return readingsOf(ref, text); }, Life::Watched};

// The dictionary's reading of a word that it has in just this form, else what the segmentation said.
static QString readingOf(const TermSpan &span, const QString &word, const FoundWords &found)
{
    if (word == span.term) {
        for (const DictionaryResult &entry : found.value(word)) {
            const auto form = std::ranges::find(entry.japanese, word, &JapaneseForm::word);
            if (form != entry.japanese.end())
                return form->reading;
        }
    }
    return span.reading.value_or(QString());
}

static QList<ChatReading> withoutOverlaps(QList<ChatReading> readings)
{
    std::ranges::sort(readings, {}, &ChatReading::start);
    int end = 0;
    readings.removeIf([&end](const ChatReading &reading) {
        if (reading.start < end)
            return true;
        end = reading.end;
        return false;
    });
    return readings;
}

Task<QList<ChatReading>> ChatReadingsRepository::readings(QString text)
{
    QList<TextRange> runs = japaneseRuns(text);
    runs.removeIf([](const TextRange &run) { return run.end - run.start > maxRunLength; });
    runs = runs.mid(0, maxRuns);
    if (runs.isEmpty())
        co_return QList<ChatReading>();
    QStringList lines;
    for (const TextRange &run : std::as_const(runs))
        lines << text.mid(run.start, run.end - run.start);

    QList<TermSpan> spans = (co_await m_dictionary->segment(lines)).spans;
    spans.removeIf([&lines](const TermSpan &span) {
        return span.line < 0 || span.line >= lines.size() || span.start < 0 || span.start >= span.end ||
               span.end > lines[span.line].size();
    });
    const auto wordOf = [&lines](const TermSpan &span) {
        return lines[span.line].mid(span.start, span.end - span.start);
    };
    QStringList terms;
    for (const TermSpan &span : std::as_const(spans)) {
        if (wordOf(span) == span.term)
            terms << span.term;
    }
    terms.removeDuplicates();
    FoundWords found;
    try {
        if (!terms.isEmpty())
            found = (co_await m_dictionary->batchLookup(terms)).found;
    } catch (const std::exception &) {
        // the segmentation has readings, too
    }

    static const QRegularExpression kana(u"\\A[ぁ-ゖァ-ヺー]+\\z"_s);
    QList<ChatReading> readings;
    for (const TermSpan &span : std::as_const(spans)) {
        const QString word = wordOf(span);
        if (!holdsReadableKanji(word) || word.size() > maxWordLength)
            continue;
        const QString reading = readingOf(span, word, found);
        const int start = runs[span.line].start;
        if (kana.match(reading).hasMatch())
            readings.append({start + span.start, start + span.end, word, kataToHira(reading)});
    }
    co_return withoutOverlaps(readings);
}
