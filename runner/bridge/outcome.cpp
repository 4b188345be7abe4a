#include "runner/bridge/outcome.h"

#include "runner/bridge/text_assembly.h"

static constexpr qsizetype longestText = 10'000;
static constexpr qsizetype mostLines = 1'000;

Outcome errorOutcome(const QString &code) { return {.status = u"error"_s, .code = code}; }

Outcome cancelledOutcome() { return {.status = u"cancelled"_s, .code = u"capture_cancelled"_s}; }

Outcome outcomeOf(const QList<RecognizedLine> &lines, bool plain)
{
    QList<RecognizedLine> written;
    qsizetype length = 0;
    for (const RecognizedLine &line : lines) {
        if (line.text.isEmpty())
            continue;
        written << line;
        length += line.text.size() + 1;
        if (length > longestText || written.size() > mostLines)
            return errorOutcome(u"ocr_text_too_long"_s);
    }
    const QStringList texts = assembledLines(written, plain);
    if (texts.isEmpty())
        return {.status = u"empty"_s, .code = u"no_text"_s};
    return {.status = u"ok"_s, .code = u"recognized"_s, .lines = texts};
}

QVariantList lineMaps(const Outcome &outcome)
{
    QVariantList maps;
    for (const QString &line : outcome.lines)
        maps << QVariantMap{{u"text"_s, line}};
    return maps;
}

QVariantMap resultMap(const Outcome &outcome)
{
    QVariantMap map = profileResultMap(outcome);
    map.insert(u"lines"_s, lineMaps(outcome));
    map.insert(u"source"_s, outcome.source);
    return map;
}

QVariantMap profileResultMap(const Outcome &outcome)
{
    return {{u"status"_s, outcome.status}, {u"text"_s, outcome.text()}, {u"code"_s, outcome.code}};
}
