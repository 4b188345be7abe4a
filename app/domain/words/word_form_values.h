#pragma once
#include <QVariantMap>

#include <optional>

// What the user has filled into a word form.
struct WordFormValues
{
    QString dictionaryEntryId;
    QString term;
    QString reading;
    QString meaning;
    QList<QString> tags;
    QString notes; // empty when there are none
    std::optional<int> jlptLevel = {};
    bool operator==(const WordFormValues &) const = default;

    // From the object that `WordForm` submits.
    static WordFormValues fromQml(const QVariantMap &values);
};
