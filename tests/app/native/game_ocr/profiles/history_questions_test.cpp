#include "app/native/game_ocr/profiles/history_questions.h"

#include <QTest>

class HistoryQuestionsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void aDialogueKeepsItsLines()
    {
        GameProfileHistory history;
        for (const QString &text : {u"王様\n勇者よ、  <魔王>を\n\n倒してくれ。"_s, u"はい\nいいえ"_s})
            history.observations << OcrObservation{.id = text, .text = text};
        const GameLineContext asked = contextOf(history, history.observations.first());
        QCOMPARE(asked.text, u"王様\n勇者よ、 魔王を\n倒してくれ。"_s);
        QCOMPARE(asked.around, QStringList{u"はい\nいいえ"_s});
    }
};

QTEST_GUILESS_MAIN(HistoryQuestionsTest)
#include "history_questions_test.moc"
