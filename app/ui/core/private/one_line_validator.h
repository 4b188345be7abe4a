#pragma once
#include "l10n/one_line.h"

#include <QQmlEngine>
#include <QValidator>

// Keeps line breaks out of a field of one line, however a text gets there.
class OneLineValidator : public QValidator
{
    Q_OBJECT
    QML_ELEMENT
public:
    using QValidator::QValidator;

    State validate(QString &text, int &cursor) const override
    {
        const qsizetype behind = oneLine(text.sliced(cursor)).size();
        text = oneLine(text);
        cursor = int(text.size() - behind);
        return Acceptable;
    }
};
