#pragma once
#include <QString>

// Korean particles have one form behind a consonant and one behind a vowel. Texts write both behind a value,
// "{name}을(를)" or "‘{email}’(으)로": this appends the one that suits the end of `filled`, and says how far in
// `text` it has come. Both stay when nobody can tell how a value is read.
qsizetype appendParticle(QString &filled, const QString &text, qsizetype from);
