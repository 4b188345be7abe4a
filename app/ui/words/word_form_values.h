#pragma once
#include <QQmlEngine>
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

    // From the object that `WordForm` submits.
    static WordFormValues fromQml(const QVariantMap &values);
};

// For the word form itself.
class WordFormRules : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    // Counts what the user sees as one character as one.
    Q_INVOKABLE static int lengthOf(const QString &text);
};
