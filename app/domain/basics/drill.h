#pragma once
#include <QObject>
#include <QStringList>
#include <QVariant>

#include <optional>

// Asks for a kana by its reading or for the reading of a kana, among choices or to be typed.
struct DrillQuestion
{
    Q_GADGET
    Q_PROPERTY(QString kana MEMBER kana CONSTANT)
    Q_PROPERTY(QStringList choices MEMBER choices CONSTANT)
    Q_PROPERTY(bool showsReading MEMBER showsReading CONSTANT)
    Q_PROPERTY(QString romaji MEMBER romaji CONSTANT)
public:
    QString kana;             // also the right answer, whatever is shown for it
    QStringList choices = {}; // kana, no two of which read alike
    bool showsReading = false;
    QString romaji = {}; // what to type

    bool operator==(const DrillQuestion &) const = default;
};

// A run through some questions. What is answered stays answered.
struct DrillState
{
    Q_GADGET
    Q_PROPERTY(QVariant question READ questionInQml CONSTANT) // undefined when the drill is over
    Q_PROPERTY(int index MEMBER index CONSTANT)
    Q_PROPERTY(int total READ total CONSTANT)
    Q_PROPERTY(bool isLast READ isLast CONSTANT)
    Q_PROPERTY(bool revealed READ revealed CONSTANT)
    Q_PROPERTY(QString selected READ selected CONSTANT)
    Q_PROPERTY(int score READ score CONSTANT)
    Q_PROPERTY(QStringList missedOnce READ missedOnce CONSTANT)
public:
    QList<DrillQuestion> questions;
    QList<std::optional<QString>> selections = QList<std::optional<QString>>(questions.size());
    int index = 0;           // behind the last question when the drill is over
    QStringList missed = {}; // the kana of each wrong answer, as often as it was missed

    const DrillQuestion *question() const { return index < total() ? &questions[index] : nullptr; }
    int total() const { return int(questions.size()); }
    bool isLast() const { return index == total() - 1; }
    bool revealed() const { return question() && selections[index]; } // it has its answer
    QString selected() const { return revealed() ? *selections[index] : QString(); }
    int score() const { return total() - int(missed.size()); }
    QStringList missedOnce() const;

    void select(const QString &answer);
    void next();
    void previous();

    bool operator==(const DrillState &) const = default;

private:
    QVariant questionInQml() const { return question() ? QVariant::fromValue(*question()) : QVariant(); }
};
