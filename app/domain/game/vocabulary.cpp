#include "app/domain/game/vocabulary.h"

#include "app/domain/game/game_text.h"
#include "app/domain/game/map_reading.h"

#include <QCborMap>
#include <QCborValue>
#include <QSet>

using namespace Qt::StringLiterals;

static constexpr qsizetype largestMessage = 512 * 1024;

static qsizetype sizeOf(const QVariantMap &message)
{
    return QCborValue(QCborMap::fromVariantMap(message)).toCbor().size();
}

static bool hasExactly(const QVariantMap &map, const QStringList &keys)
{
    return map.size() == keys.size() &&
           std::ranges::all_of(keys, [&](const QString &key) { return map.contains(key); });
}

static QVariantMap mapOf(const GameVocabularyRow &row, qsizetype longestMeaning)
{
    QVariantMap map{{u"id"_s, row.id},
                    {u"term"_s, row.term},
                    {u"reading"_s, row.reading},
                    {u"meaning"_s, boundedText(row.meaning, longestMeaning)},
                    {u"state"_s, nameOf(row.state)}};
    if (row.isFurther)
        map.insert(u"isFurther"_s, true);
    return map;
}

static std::optional<GameVocabularyRow> rowIn(const QVariantMap &map)
{
    const bool isFurther = map.value(u"isFurther"_s) == true;
    QStringList keys{u"id"_s, u"term"_s, u"reading"_s, u"meaning"_s, u"state"_s};
    if (isFurther)
        keys << u"isFurther"_s;
    if (!hasExactly(map, keys))
        return {};
    const auto id = textIn(map, u"id"_s, 100), term = textIn(map, u"term"_s, 100),
               reading = textIn(map, u"reading"_s, 200), meaning = textIn(map, u"meaning"_s, 1000);
    const auto state = nameIn<GameWordState>(map, u"state"_s);
    if (!id || !term || !reading || !meaning || !state || id->isEmpty() || term->isEmpty())
        return {};
    return GameVocabularyRow{*id, *term, *reading, *meaning, *state, isFurther};
}

static std::optional<GameVocabularyBook> bookIn(const QVariantMap &map)
{
    const auto id = textIn(map, u"id"_s, 100), name = textIn(map, u"name"_s, 200);
    if (!hasExactly(map, {u"id"_s, u"name"_s}) || !id || !name || id->isEmpty())
        return {};
    return GameVocabularyBook{*id, *name};
}

// At most 200, each with an identifier of its own.
template <typename T>
static std::optional<QList<T>> listIn(const QVariant &value, std::optional<T> (*read)(const QVariantMap &))
{
    static constexpr qsizetype mostEntries = 200;
    if (value.typeId() != QMetaType::QVariantList || value.toList().size() > mostEntries)
        return {};
    QList<T> list;
    QSet<QString> known;
    for (const QVariant &entry : value.toList()) {
        const auto record = read(entry.toMap());
        if (!record || known.contains(record->id))
            return {};
        known.insert(record->id);
        list.append(*record);
    }
    return list;
}

QString boundedText(const QString &text, qsizetype longest)
{
    if (text.size() <= longest)
        return text;
    return text.first(longest > 0 && text[longest - 1].isHighSurrogate() ? longest - 1 : longest);
}

QVariantMap GameVocabularySnapshot::toMap() const
{
    QVariantList bookMaps;
    for (const GameVocabularyBook &book : books)
        bookMaps << QVariantMap{{u"id"_s, book.id}, {u"name"_s, book.name}};
    QVariantMap map{{u"kind"_s, u"vocabulary"_s},
                    {u"sequence"_s, sequence},
                    {u"revision"_s, revision},
                    {u"phase"_s, nameOf(phase)},
                    {u"code"_s, code},
                    {u"sourceText"_s, sourceText},
                    {u"books"_s, bookMaps},
                    {u"bookId"_s, bookId},
                    {u"bookStatus"_s, nameOf(bookStatus)},
                    {u"page"_s, page},
                    {u"pages"_s, pages},
                    {u"total"_s, total}};
    if (translationStatus != GameTranslationStatus::idle) {
        map.insert(u"translationStatus"_s, nameOf(translationStatus));
        map.insert(u"translation"_s, translation);
    }
    for (qsizetype longestMeaning = 1000;; longestMeaning /= 2) {
        QVariantList rowMaps;
        for (const GameVocabularyRow &row : rows)
            rowMaps << mapOf(row, longestMeaning);
        map.insert(u"rows"_s, rowMaps);
        if (longestMeaning == 0 || sizeOf(map) <= largestMessage)
            return map;
    }
}

std::optional<GameVocabularySnapshot> GameVocabularySnapshot::parse(const QVariantMap &map)
{
    QStringList keys =
        u"kind sequence revision phase code sourceText rows books bookId bookStatus page pages total"_s.split(u' ');
    GameVocabularySnapshot snapshot;
    if (map.contains(u"translationStatus"_s)) {
        const auto status = nameIn<GameTranslationStatus>(map, u"translationStatus"_s);
        const auto translation = textIn(map, u"translation"_s, longestGameText);
        if (!status || *status == GameTranslationStatus::idle || !translation ||
            translation->isEmpty() != (*status != GameTranslationStatus::ready))
            return {};
        snapshot.translationStatus = *status;
        snapshot.translation = *translation;
        keys << u"translationStatus"_s << u"translation"_s;
    }
    const auto sequence = countIn(map, u"sequence"_s), revision = countIn(map, u"revision"_s),
               page = countIn(map, u"page"_s), pages = countIn(map, u"pages"_s), total = countIn(map, u"total"_s);
    const auto code = textIn(map, u"code"_s, 64), source = textIn(map, u"sourceText"_s, longestGameText),
               bookId = textIn(map, u"bookId"_s, 100);
    const auto phase = nameIn<GameVocabularyPhase>(map, u"phase"_s);
    const auto bookStatus = nameIn<GameBookStatus>(map, u"bookStatus"_s);
    if (!hasExactly(map, keys) || map[u"kind"_s] != u"vocabulary"_s || !sequence || !revision || !page || !pages ||
        !total || *page >= *pages || !code || !source || !bookId || !phase || !bookStatus)
        return {};
    const auto rows = listIn(map[u"rows"_s], &rowIn);
    const auto books = listIn(map[u"books"_s], &bookIn);
    if (!rows || !books || sizeOf(map) > largestMessage)
        return {};
    if (!bookId->isEmpty() && !std::ranges::any_of(*books, [&](const auto &book) { return book.id == *bookId; }))
        return {};
    snapshot.sequence = *sequence;
    snapshot.revision = *revision;
    snapshot.phase = *phase;
    snapshot.code = *code;
    snapshot.sourceText = *source;
    snapshot.rows = *rows;
    snapshot.books = *books;
    snapshot.bookId = *bookId;
    snapshot.bookStatus = *bookStatus;
    snapshot.page = int(*page);
    snapshot.pages = int(*pages);
    snapshot.total = int(*total);
    return snapshot;
}

QVariantMap GameWordAction::toMap() const
{
    QVariantMap map{{u"sequence"_s, sequence}, {u"revision"_s, revision}, {u"action"_s, nameOf(action)}, {u"id"_s, id}};
    if (!bookId.isEmpty())
        map.insert(u"bookId"_s, bookId);
    return map;
}

std::optional<GameWordAction> GameWordAction::parse(const QVariantMap &map)
{
    QStringList keys{u"kind"_s, u"sequence"_s, u"revision"_s, u"action"_s, u"id"_s};
    std::optional<QString> bookId = QString();
    if (map.contains(u"bookId"_s)) {
        keys << u"bookId"_s;
        bookId = textIn(map, u"bookId"_s, 100);
    }
    const auto sequence = countIn(map, u"sequence"_s), revision = countIn(map, u"revision"_s);
    const auto id = textIn(map, u"id"_s, 100);
    const auto action = nameIn<GameWordActionKind>(map, u"action"_s);
    if (!hasExactly(map, keys) || map[u"kind"_s] != u"wordAction"_s || !sequence || !revision || !id || !action ||
        !bookId || (!bookId->isEmpty() && *action != GameWordActionKind::add))
        return {};
    return GameWordAction{*sequence, *revision, *action, *id, *bookId};
}
