#pragma once
#include <QList>
#include <QObject>

// A verb in the forms that are learnt first.
struct VerbConjugationRow
{
    QString dictionary, masu, te, ta;
    bool operator==(const VerbConjugationRow &) const = default;
};

struct AdjectiveParadigm
{
    Q_GADGET
    Q_PROPERTY(QString lemma MEMBER lemma)
    Q_PROPERTY(QString present MEMBER present)
    Q_PROPERTY(QString negative MEMBER negative)
    Q_PROPERTY(QString past MEMBER past)
    Q_PROPERTY(QString pastNegative MEMBER pastNegative)
    Q_PROPERTY(QString nounModifier MEMBER nounModifier)

public:
    QString lemma, present, negative, past, pastNegative, nounModifier;
};

// An example for each ending of godan verbs, with the te and ta forms that the text scan knows.
QList<VerbConjugationRow> godanConjugationTable();
QList<VerbConjugationRow> ichidanConjugationTable();
QList<VerbConjugationRow> irregularConjugationTable();

// One adjective of each kind.
QList<AdjectiveParadigm> adjectiveParadigms();

// What is easily taken for the other kind: godan verbs that end like ichidan ones, and な adjectives that sound like い
// ones.
QStringList godanVerbsLikeIchidan();
QStringList naAdjectivesLikeI();
