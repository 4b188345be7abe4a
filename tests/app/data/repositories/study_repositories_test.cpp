#include "api/tamiro_api_client.h"
#include "app/data/repositories/quiz_repository.h"
#include "app/data/repositories/study_repository.h"
#include "platform/async/wait_for.h"
#include "tests/support/prepared_client.h"

#include <QTest>

class StudyRepositoriesTest : public QObject
{
    Q_OBJECT
    std::shared_ptr<PreparedClient> backend;
    QString language = u"ko"_s;
    const DateTime now = *DateTime::fromText(std::string_view("2026-03-10T12:00:00Z"));

    QuizRepository quiz() const
    {
        return {TamiroApiClient(backend), [this] { return language; }, [this] { return now; }};
    }
    StudyRepository study() const
    {
        return {TamiroApiClient(backend), [this] { return language; }};
    }

private Q_SLOTS:
    void newCardsAreBlank()
    {
        const WordResponse word{.id = u"w1"_s, .term = u"犬"_s};
        backend = std::make_shared<PreparedClient>(jsonText(toJson(NewPoolResponse{{word}})));
        QVERIFY(waitFor(quiz().newCards(0)).isEmpty());
        QVERIFY(backend->requests.isEmpty());
        language = u"en"_s;
        const QList<DueCard> cards = waitFor(quiz().newCards(5));
        QCOMPARE(cards.size(), 1);
        QCOMPARE(cards[0].word, word);
        QCOMPARE(cards[0].progress, (StudyProgressResponse{.easeFactor = 2.5, .nextReview = now, .wordId = word.id}));
        QCOMPARE(backend->lines(), QByteArrayList{"GET /v1/study/new-pool?count=5&locale=en"});
    }

    void examplesAreAskedForOnce()
    {
        const QString dog = u"dog"_s, cat = u"cat"_s;
        const WordExampleResponse example{.id = u"1"_s, .sentenceJa = u"犬がいる。"_s};
        backend = std::make_shared<PreparedClient>(jsonText(toJson(WordExampleBatchResponse{{{dog, {example}}}})));
        QVERIFY(waitFor(quiz().examplesByEntry({})).isEmpty());
        const ExamplesByEntry examples = waitFor(quiz().examplesByEntry({dog, cat, dog}));
        QCOMPARE(examples.value(dog).constFirst().sentence, example.sentenceJa);
        QVERIFY(!examples.contains(cat));
        QCOMPARE(backend->lines(), QByteArrayList{R"(POST /v1/dictionary-entries/examples/batch )"
                                                  R"({"dictionaryEntryIds":["dog","cat"]})"});
    }

    void aWordWithoutProgressIsNoFailure()
    {
        backend = std::make_shared<PreparedClient>("{}", 404);
        QCOMPARE(waitFor(study().progress(u"w1"_s)), std::nullopt);
        backend = std::make_shared<PreparedClient>("{}", 500);
        QVERIFY_THROWS_EXCEPTION(HttpFailure, waitFor(study().progress(u"w1"_s)));
    }
};

QTEST_GUILESS_MAIN(StudyRepositoriesTest)
#include "study_repositories_test.moc"
