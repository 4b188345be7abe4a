#include "app/domain/basics/grammar_locale.h"

#include "app/domain/basics/kana_conversion.h"

#include <QRegularExpression>

std::optional<int> jlptLevelFromParam(const QString &text)
{
    static const QRegularExpression level(QStringLiteral("^[nN]?([1-5])\\z"));
    const auto match = level.match(text);
    return match.hasMatch() ? std::optional(match.captured(1).toInt()) : std::nullopt;
}

QString grammarLocalized(const QString &english, const QString &korean, AppLanguage language)
{
    return language == AppLanguage::ko && !korean.trimmed().isEmpty() ? korean : english;
}

QString grammarDisplayTitle(const QString &title, AppLanguage language, const QString &titleKo)
{
    static const QRegularExpression romanizedGloss(QStringLiteral("\\s*[(（][^)）]*[A-Za-z][^)）]*[)）]"));
    const QString withoutGlosses = QString(title).remove(romanizedGloss).trimmed();
    return grammarLocalized(withoutGlosses, titleKo, language);
}

QString grammarHiraganaReading(const QString &romaji)
{
    struct Spelling
    {
        QRegularExpression sound;
        QString written;
    };
    static const Spelling spellings[]{
        // A long "o" is written with う, but for a few common words such as ōkii and tōi.
        {QRegularExpression(QStringLiteral("(?<![a-z])ō(?=i|ki|ku|z|sa)|(?<=\\bt)ō(?=(i|ku|ri)\\b)")),
         QStringLiteral("oo")},
        {QRegularExpression(QStringLiteral("ō")), QStringLiteral("ou")},
        {QRegularExpression(QStringLiteral("ū")), QStringLiteral("uu")},
        {QRegularExpression(QStringLiteral("ā")), QStringLiteral("aa")},
        {QRegularExpression(QStringLiteral("ī")), QStringLiteral("ii")},
        {QRegularExpression(QStringLiteral("ē")), QStringLiteral("ee")},
        {QRegularExpression(QStringLiteral("\\bdewa\\b")), QStringLiteral("deha")},
        {QRegularExpression(QStringLiteral("\\bwa\\b")), QStringLiteral("ha")},
        {QRegularExpression(QStringLiteral("\\be\\b")), QStringLiteral("he")},
        {QRegularExpression(QStringLiteral("(?<=\\s)o(?=[\\s,])")), QStringLiteral("wo")},
        // The conversion is made for typing: there "nn" is one ん, and an "n" at the end waits for its vowel.
        {QRegularExpression(QStringLiteral("n(?=n[aiueoy]|-|\\z)")), QStringLiteral("n'")},
        {QRegularExpression(QStringLiteral("-")), QString()},
        {QRegularExpression(QStringLiteral("\\.{2,}")), QStringLiteral("…")},
        {QRegularExpression(QStringLiteral("\\.(?!\\d)")), QStringLiteral("。")},
        {QRegularExpression(QStringLiteral(",(?!\\d)")), QStringLiteral("、")},
        {QRegularExpression(QStringLiteral("\\?")), QStringLiteral("？")},
        {QRegularExpression(QStringLiteral("!")), QStringLiteral("！")},
    };
    QString text = romaji.toLower().normalized(QString::NormalizationForm_C);
    for (const auto &[sound, written] : spellings)
        text.replace(sound, written);
    return toHiragana(text).remove(QRegularExpression(QStringLiteral("\\s+")));
}
