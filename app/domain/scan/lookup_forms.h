#pragma once
#include <QStringList>

// Whether a typed, shared or recognized text may be looked up as one term: short, with something Japanese in
// it.
bool isLookupSafeTerm(const QString &term);

// The term itself, without compatibility characters, and after it all dictionary forms that it may be inflected from.
// Most of them are no words; the dictionary tells.
QStringList buildNormalizedLookupForms(const QString &term);

// How verbs of the godan kind end in their te and ta forms.
struct GodanTeTaEnding
{
    QChar dictionary;
    QString te, ta;
};
const QList<GodanTeTaEnding> &godanTeTaEndings();
