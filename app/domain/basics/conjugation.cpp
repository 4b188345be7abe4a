#include "app/domain/basics/conjugation.h"

#include "app/domain/scan/lookup_forms.h"

#include <QHash>

QList<VerbConjugationRow> godanConjugationTable()
{
    struct Example
    {
        QString verb, masuEnding;
    };
    static const QHash<QChar, Example> examples{
        {u'く', {u"書く"_s, u"きます"_s}}, {u'ぐ', {u"泳ぐ"_s, u"ぎます"_s}}, {u'す', {u"話す"_s, u"します"_s}},
        {u'つ', {u"待つ"_s, u"ちます"_s}}, {u'ぬ', {u"死ぬ"_s, u"にます"_s}}, {u'ぶ', {u"遊ぶ"_s, u"びます"_s}},
        {u'む', {u"読む"_s, u"みます"_s}}, {u'う', {u"買う"_s, u"います"_s}}, {u'る', {u"取る"_s, u"ります"_s}}};
    QList<VerbConjugationRow> rows;
    for (const GodanTeTaEnding &ending : godanTeTaEndings()) {
        const auto &[verb, masuEnding] = examples[ending.dictionary];
        const QString stem = verb.chopped(1);
        rows.append({verb, stem + masuEnding, stem + ending.te, stem + ending.ta});
    }
    return rows;
}

QList<VerbConjugationRow> ichidanConjugationTable() { return {{u"食べる"_s, u"食べます"_s, u"食べて"_s, u"食べた"_s}}; }

QList<VerbConjugationRow> irregularConjugationTable()
{
    return {{u"する"_s, u"します"_s, u"して"_s, u"した"_s},
            {u"来る"_s, u"来ます"_s, u"来て"_s, u"来た"_s},
            {u"行く"_s, u"行きます"_s, u"行って"_s, u"行った"_s}};
}

QList<AdjectiveParadigm> adjectiveParadigms()
{
    return {{u"高い"_s, u"高い"_s, u"高くない"_s, u"高かった"_s, u"高くなかった"_s, u"高い"_s},
            {u"静か"_s, u"静かだ"_s, u"静かではない"_s, u"静かだった"_s, u"静かではなかった"_s, u"静かな"_s}};
}

QStringList godanVerbsLikeIchidan() { return {u"帰る"_s, u"入る"_s, u"走る"_s, u"知る"_s, u"切る"_s}; }
QStringList naAdjectivesLikeI() { return {u"きれい"_s, u"嫌い"_s, u"有名"_s}; }
