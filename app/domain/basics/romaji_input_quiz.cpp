#include "app/domain/basics/romaji_input_quiz.h"

#include "app/domain/basics/kana_table.h"
#include "app/domain/quiz/random.h"

static constexpr int questionCount = 20;

// Some kana are typed otherwise than they are read: "ji" gives じ, not ぢ.
static QString typedRomaji(const QString &kana)
{
    static const QHash<QString, QString> special{{u"ぢ"_s, u"di"_s}, {u"づ"_s, u"du"_s}};
    return special.value(kana, kanaRomaji(kana));
}

QList<DrillQuestion> buildRomajiInputQuiz(QRandomGenerator &random)
{
    QStringList kana = KanaTable::allOf(KanaScript::hiragana);
    shuffleInPlace(kana, random);
    QList<DrillQuestion> questions;
    for (const QString &asked : kana.first(questionCount))
        questions.append({.kana = asked, .romaji = typedRomaji(asked)});
    return questions;
}
