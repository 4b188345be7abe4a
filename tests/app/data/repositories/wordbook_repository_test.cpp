#include "app/data/api/tamiro_api.h"
#include "app/data/repositories/wordbook_repository.h"
#include "l10n/texts.h"
#include "tests/support/prepared_client.h"

#include <QTest>

class WordbookRepositoryTest : public QObject
{
    Q_OBJECT
    const QString id = u"b"_s, word = u"w"_s;

    static std::pair<QByteArray, std::exception_ptr> ask(auto call, const QByteArray &body = "{}", int status = 200)
    {
        const auto server = std::make_shared<PreparedClient>(body, status);
        const WordbookRepository wordbooks(TamiroApiClient(server), [] { return u"en"_s; });
        const auto failure = call(wordbooks).failure();
        return {server->lines().value(0), failure};
    }

private Q_SLOTS:
    void askForWordbooks()
    {
        const auto sent = [](auto call) { return ask(call).first; };
        QCOMPARE(sent([&](auto &books) { return books.words(id); }),
                 "GET /v1/wordbooks/b/words?sort=newest&offset=0&locale=en");
        QCOMPARE(sent([&](auto &books) { return books.words(id, {.limit = 30, .offset = 60}); }),
                 "GET /v1/wordbooks/b/words?limit=30&sort=newest&offset=60&locale=en");
        QCOMPARE(sent([&](auto &books) { return books.forWord(word); }), "GET /v1/words/w/wordbooks");
        QCOMPARE(sent([&](auto &books) { return books.create({.name = u"N"_s}); }),
                 R"(POST /v1/wordbooks {"description":null,"name":"N","shared":false,"tags":[]})");
        QCOMPARE(sent([&](auto &books) { return books.update(id, {.name = u"N"_s}); }),
                 R"(PATCH /v1/wordbooks/b {"description":null,"name":"N","shared":null,"tags":null})");
        QCOMPARE(sent([&](auto &books) { return books.addWords(id, {word}); }),
                 R"(POST /v1/wordbooks/b/words/batch {"wordIds":["w"]})");
        QCOMPARE(sent([&](auto &books) { return books.removeWord(id, word); }), "DELETE /v1/wordbooks/b/words/w");
    }

    void tellFailuresApart()
    {
        const auto refusal = [&](const QByteArray &code, int status) {
            return ask([&](auto &books) { return books.get(id); }, "{\"code\":\"" + code + "\"}", status).second;
        };
        const QString other = u"other"_s;
        QCOMPARE(wordbookErrorMessage(refusal("DUPLICATE_WORDBOOK", 409), other),
                 textOf("wordbooks.duplicateWordbook"));
        QCOMPARE(wordbookErrorMessage(refusal("DUPLICATE_WORD", 409), other), other);
        QVERIFY(isWordbookGoneError(refusal("ANYTHING", 404)));
        QVERIFY(!isWordbookGoneError(refusal("FORBIDDEN", 403)));
        QVERIFY(!isWordbookGoneError(std::make_exception_ptr(std::runtime_error("no reply"))));
    }
};

QTEST_GUILESS_MAIN(WordbookRepositoryTest)
#include "wordbook_repository_test.moc"
