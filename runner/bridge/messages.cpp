#include "runner/bridge/messages.h"

#include "runner/bridge/pictures.h"

#include <QRegularExpression>

static bool isText(const QVariant &value, qsizetype longest)
{
    return value.typeId() == QMetaType::QString && value.toString().size() <= longest &&
           value.toString().isValidUtf16();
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
