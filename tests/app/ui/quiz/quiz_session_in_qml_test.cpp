#include "app/ui/quiz/session/quiz_session_view_model.h"
#include "platform/state/provider_watcher.h"

#include <QQmlComponent>
#include <QQmlContext>
#include <QQmlEngine>
#include <QTest>

// A session of one question, without a backend.
class PreparedSession : public QuizSessionViewModel
{
public:
    Task<QuizSessionState> build() override
    {
        const ExampleChoice target{.wordId = u"1"_s, .term = u"犬"_s};
        QuizCard card{.kind = QuizCardKind::example,
                      .question = ExampleQuizCard{.target = target, .choices = {target}}};
        card.item.word.term = target.term;
        QuizSessionState session;
        session.cards = {card};
        return Task<QuizSessionState>::ready(session);
    }
};

class QuizSessionInQmlTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void aScreenReadsAndDrivesTheSession()
    {
        ProviderContainer container({overrideWith(quizSessionViewModelProvider, [](Ref) {
            return std::static_pointer_cast<QuizSessionViewModel>(std::make_shared<PreparedSession>());
        })});
        QQmlEngine engine;
        engine.addImportPath(u"qrc:/qml"_s);
        setProviderContainer(engine.rootContext(), &container);
        QQmlComponent component(&engine);
        component.setData(R"(
            import QtQml
            import Tamiro.Quiz
            QtObject {
                id: root
                property QuizSession source: QuizSession { id: session }
                readonly property var state: session.state.value
                readonly property string shown: state.current.cardType + " " + state.current.word.term + " "
                    + state.current.question.choices[0].term + " " + state.answeredCorrectly + " "
                    + (state.writingVerdict === undefined) + " " + (state.wordReviewSaveState === Study.Idle)
                    + " " + (Study.Easy === 4) + " " + state.position + "/" + state.total
                function answer() { session.notifier.choose("犬") }
            })",
                          {});
        const std::unique_ptr<QObject> root(component.create());
        QVERIFY2(root, qPrintable(component.errorString()));
        QCOMPARE(root->property("shown"), u"example 犬 犬 false true true true 1/1"_s);
        QMetaObject::invokeMethod(root.get(), "answer");
        QCOMPARE(root->property("shown"), u"example 犬 犬 true true true true 1/1"_s);
    }
};

QTEST_GUILESS_MAIN(QuizSessionInQmlTest)
#include "quiz_session_in_qml_test.moc"
