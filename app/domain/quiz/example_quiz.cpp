#include "app/domain/quiz/example_quiz.h"

#include "app/domain/quiz/random.h"

#include <QSet>

ExampleSentence ExampleSentence::of(const WordExampleResponse &example)
{
    return {example.id, example.sentenceJa, example.sentenceReading.value_or(QString()),
            example.sentenceMeaning.value_or(QString())};
}

ExampleChoice ExampleChoice::of(const WordResponse &word)
{
    return {word.id, word.term, word.reading, word.meaning, word.semanticCategory, word.jlptLevel};
}

static bool isHiragana(QChar c) { return c >= QChar(0x3040) && c <= QChar(0x309f); }
static bool isKanji(QChar c) { return c >= QChar(0x4e00) && c <= QChar(0x9faf); }

std::optional<QString> findMaskTarget(const QString &sentence, const QString &term)
{
    if (term.isEmpty() || sentence.isEmpty())
        return {};
    QString form = term;
    while (!sentence.contains(form)) {
        if (form.size() < 2 || !isHiragana(form.back()))
            return {};
        form.chop(1);
        if (std::none_of(form.begin(), form.end(), &isKanji))
            return {};
    }
    return form;
}

QString maskSentence(const QString &sentence, const QString &term)
{
    const auto target = findMaskTarget(sentence, term);
    return target ? QString(sentence).replace(*target, QStringLiteral("____")) : sentence;
}

using Choices = QList<const ExampleChoice *>; // a session asks thousands of questions of one pool

// Words that differ from the target and that no learner could take for right.
static Choices wrongAnswers(const ExampleChoice &target, const QList<ExampleChoice> &pool)
{
    Choices wrong;
    wrong.reserve(pool.size());
    for (const auto &choice : pool) {
        const bool fitsToo = target.semanticCategory && choice.semanticCategory == target.semanticCategory;
        if (!fitsToo && choice.wordId != target.wordId && !choice.term.isEmpty() && choice.term != target.term)
            wrong << &choice;
    }
    return wrong;
}

// Two words written differently; an empty list when there are none.
static QList<ExampleChoice> pickDistinct(Choices choices, QRandomGenerator &random)
{
    if (choices.size() < 2)
        return {};
    shuffleInPlace(choices, random);
    const auto second = std::find_if(choices.cbegin() + 1, choices.cend(), [&](const ExampleChoice *choice) {
        return choice->term != choices.constFirst()->term;
    });
    if (second == choices.cend())
        return {};
    return {*choices.constFirst(), **second};
}

std::optional<ExampleQuizCard> buildExampleCard(const ExampleChoice &target, const QList<ExampleSentence> &examples,
                                                const QList<ExampleChoice> &pool, QRandomGenerator &random)
{
    if (examples.isEmpty())
        return {};
    const auto candidates = wrongAnswers(target, pool);
    Choices sameLevel;
    if (target.jlptLevel)
        std::copy_if(candidates.begin(), candidates.end(), std::back_inserter(sameLevel),
                     [&](const ExampleChoice *choice) { return choice->jlptLevel == target.jlptLevel; });
    auto distractors = pickDistinct(sameLevel, random);
    if (distractors.isEmpty())
        distractors = pickDistinct(candidates, random);
    if (distractors.isEmpty())
        return {};

    QList<std::pair<ExampleSentence, QString>> maskable;
    for (const auto &example : examples) {
        if (const auto maskTarget = findMaskTarget(example.sentence, target.term))
            maskable.append({example, *maskTarget});
    }
    if (maskable.isEmpty())
        return {};
    const auto [sentence, maskTarget] = maskable.at(random.bounded(int(maskable.size())));

    QList<ExampleChoice> choices = QList{target} + distractors;
    shuffleInPlace(choices, random);
    return ExampleQuizCard{target, sentence, distractors, choices, maskTarget};
}
