#include "runner/bridge/messages.h"

#include "runner/bridge/pictures.h"

#include <QCborMap>
#include <QCborValue>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

static constexpr qsizetype largestVocabulary = 512 * 1024;

static bool isText(const QVariant &value, qsizetype longest)
{
    return value.typeId() == QMetaType::QString && value.toString().size() <= longest &&
           value.toString().isValidUtf16();
}

static bool isCount(const QVariant &value) { return integerOf(value).value_or(-1) >= 0; }

static bool hasExactly(const QVariantMap &map, const QStringList &keys)
{
    return map.size() == keys.size() &&
           std::all_of(keys.cbegin(), keys.cend(), [&](const QString &key) { return map.contains(key); });
}

static bool isListOf(const QVariant &value, bool (*isEntry)(const QVariantMap &))
{
    static constexpr qsizetype mostEntries = 200;
    if (value.typeId() != QMetaType::QVariantList)
        return false;
    const QVariantList list = value.toList();
    return list.size() <= mostEntries &&
           std::all_of(list.cbegin(), list.cend(), [&](const QVariant &entry) { return isEntry(entry.toMap()); });
}

static bool isRow(const QVariantMap &row)
{
    QStringList keys{u"id"_s, u"term"_s, u"reading"_s, u"meaning"_s, u"state"_s};
    if (row.value(u"isFurther"_s) == true)
        keys << u"isFurther"_s;
    return hasExactly(row, keys) && isText(row[u"id"_s], 100) && isText(row[u"term"_s], 100) &&
           isText(row[u"reading"_s], 200) && isText(row[u"meaning"_s], 1000) &&
           isOneOf(row[u"state"_s], {u"ready"_s, u"missing"_s, u"failed"_s, u"saving"_s, u"saved"_s});
}

static bool isBook(const QVariantMap &book)
{
    return hasExactly(book, {u"id"_s, u"name"_s}) && isText(book[u"id"_s], 100) && isText(book[u"name"_s], 200);
}

static bool isTranslation(const QVariantMap &message)
{
    const QVariant status = message[u"translationStatus"_s];
    const QVariant translation = message[u"translation"_s];
    return isOneOf(status, {u"loading"_s, u"ready"_s, u"error"_s}) && isText(translation, 5000) &&
           translation.toString().isEmpty() == (status != u"ready"_s);
}

std::optional<qint64> integerOf(const QVariant &value)
{
    const int type = value.typeId();
    return type == QMetaType::Int || type == QMetaType::LongLong ? std::optional(value.toLongLong()) : std::nullopt;
}

bool isOneOf(const QVariant &value, const QStringList &words)
{
    return value.typeId() == QMetaType::QString && words.contains(value.toString());
}

bool isPictureFile(const QVariant &value)
{
    return value.typeId() == QMetaType::QByteArray && !value.toByteArray().isEmpty() &&
           value.toByteArray().size() <= largestPicture;
}

std::optional<Running> runningOf(const QVariant &on, const QVariant &running)
{
    if (on.typeId() != QMetaType::Bool || running.typeId() != QMetaType::Bool || (running.toBool() && !on.toBool()))
        return std::nullopt;
    return Running{on.toBool(), running.toBool()};
}

bool isVocabulary(const QVariantMap &message)
{
    QStringList keys =
        u"kind sequence revision phase code sourceText rows books bookId bookStatus page pages total"_s.split(u' ');
    if (message.contains(u"translationStatus"_s)) {
        if (!isTranslation(message))
            return false;
        keys << u"translationStatus"_s << u"translation"_s;
    }
    return hasExactly(message, keys) && isCount(message[u"sequence"_s]) && isCount(message[u"revision"_s]) &&
           isCount(message[u"total"_s]) && isCount(message[u"page"_s]) && integerOf(message[u"pages"_s]) &&
           integerOf(message[u"page"_s]) < integerOf(message[u"pages"_s]) && message[u"kind"_s] == u"vocabulary"_s &&
           isOneOf(message[u"phase"_s], {u"idle"_s, u"loading"_s, u"ready"_s, u"error"_s}) &&
           isText(message[u"code"_s], 64) && isText(message[u"sourceText"_s], 5000) &&
           isText(message[u"bookId"_s], 100) &&
           isOneOf(message[u"bookStatus"_s], {u"loading"_s, u"ready"_s, u"empty"_s, u"error"_s, u"signedOut"_s}) &&
           isListOf(message[u"rows"_s], &isRow) && isListOf(message[u"books"_s], &isBook) &&
           QCborValue(QCborMap::fromVariantMap(message)).toCbor().size() <= largestVocabulary;
}

bool isWordAction(const QVariantMap &message)
{
    static const QStringList actions{u"book"_s, u"add"_s,        u"retry"_s, u"retryTranslation"_s,
                                     u"page"_s, u"reloadBooks"_s};
    QStringList keys{u"sequence"_s, u"revision"_s, u"action"_s, u"id"_s};
    if (message.contains(u"bookId"_s))
        keys << u"bookId"_s;
    const QVariant book = message.value(u"bookId"_s, QString());
    return hasExactly(message, keys) && isCount(message[u"sequence"_s]) && isCount(message[u"revision"_s]) &&
           isOneOf(message[u"action"_s], actions) && isText(message[u"id"_s], 100) && isText(book, 100) &&
           (book.toString().isEmpty() || message[u"action"_s] == u"add"_s);
}

std::optional<QString> normalisedTerm(const QVariant &term)
{
    // Kana and kanji, together with digits, Latin letters, 々, 〆, ・ and ー.
    static const QRegularExpression word(
        uR"(\A(?=.*[\x{3041}-\x{3096}\x{30a1}-\x{30fa}\x{3400}-\x{4dbf}\x{4e00}-\x{9fff}]))"
        uR"([0-9A-Za-z\x{3005}\x{3006}\x{30fb}\x{30fc}\x{3041}-\x{3096}\x{30a1}-\x{30fa}\x{3400}-\x{4dbf}\x{4e00}-\x{9fff}]{1,50}\z)"_s);
    static const QRegularExpression around(uR"(\A[ \t\r\n\x{3000}]+|[ \t\r\n\x{3000}]+\z)"_s);
    if (!isText(term, 500))
        return std::nullopt;
    const QString normal = term.toString().remove(around).normalized(QString::NormalizationForm_KC);
    return word.match(normal).hasMatch() ? std::optional(normal) : std::nullopt;
}
