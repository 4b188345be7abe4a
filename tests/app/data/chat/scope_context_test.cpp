#include "api/ai_context.h"
#include "api/ai_context_client.h"
#include "api/wordbook.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/chat/chat_repository.h"
#include "app/data/local/stores.h"
#include "platform/async/ended.h"
#include "platform/async/wait_for.h"
#include "tests/support/prepared_client.h"
#include "tests/support/test_auth.h"

#include <QTest>

class ScopeContextTest : public QObject
{
    Q_OBJECT

    std::shared_ptr<PreparedClient> m_backend;
    std::unique_ptr<ProviderContainer> m_program;
    std::shared_ptr<ChatRepository> m_chat;

    template <typename... Records>
    void answerWith(const Records &...records)
    {
        m_backend->requests.clear();
        (m_backend->answer(jsonText(toJson(records))), ...);
    }
    static WordbookResponse wordbook() { return {.id = u"book-001-abc"_s, .name = u"N5"_s, .userId = u"me"_s}; }
    static WordResponse word()
    {
        return {
            .id = u"word-001-abc"_s, .meaning = u"개"_s, .reading = u"いぬ"_s, .term = u"犬"_s, .userId = u"other"_s};
    }
    static AiQuizSessionDetail quiz()
    {
        AiQuizSessionDetail session{.id = u"quiz-001-abc"_s};
        session.detail.studyDate = *DateTime::fromText("2026-03-05");
        return session;
    }

private Q_SLOTS:
    void init()
    {
        m_backend = std::make_shared<PreparedClient>();
        m_program = std::make_unique<ProviderContainer>(std::vector{
            overrideWith(tamiroApiProvider, [this](Ref) { return std::make_shared<TamiroApiClient>(m_backend); }),
            overrideWith(preferenceStoreProvider, [](Ref) { return std::make_shared<PreferenceStore>(); }),
            std::make_shared<TestAuth>(u"me"_s)->override()});
        m_chat = m_program->read(chatRepositoryProvider);
    }

    void describesWhatAConversationIsAbout()
    {
        answerWith(wordbook(), WordListResponse{.words = {word()}}, WordbookListResponse{{wordbook()}},
                   WordbookListResponse{});
        QCOMPARE(waitFor(m_chat->scopeBlock(chatScope(WordbookScope{u"book-001-abc"_s}))),
                 u"CURRENT WORDBOOK: id=book-001, 「N5」 (0 단어).\nSample (1):\n  word-001: 犬(いぬ) — 개\n\n"
                 "WORDBOOK LIST (1):\n  book-001: N5 (0 단어) — owned"_s);
    }

    void whatTheModelIsToldOfItMayName_data()
    {
        QTest::addColumn<ChatScope>("scope");
        QTest::addColumn<QByteArrayList>("replies");
        QTest::addColumn<QByteArrayList>("references");
        const auto text = [](const auto &record) { return jsonText(toJson(record)); };
        const QByteArray words = text(WordListResponse{.words = {word()}}), none = text(WordbookListResponse{});
        QTest::newRow("wordbooks") << generalScope() << QByteArrayList{text(WordbookListResponse{{wordbook()}}), none}
                                   << QByteArrayList{"book-001"};
        QTest::newRow("a wordbook") << chatScope(WordbookScope{u"book-001-abc"_s})
                                    << QByteArrayList{text(wordbook()), words, none}
                                    << QByteArrayList{"book-001", "word-001"};
        QTest::newRow("a word") << chatScope(WordChatScope{u"word-001-abc"_s}) << QByteArrayList{text(word()), none}
                                << QByteArrayList{"word-001"};
        QTest::newRow("a quiz") << chatScope(QuizScope{.sessionId = u"quiz-001-abc"_s, .wordId = u"word-001-abc"_s})
                                << QByteArrayList{text(word()), text(quiz())} << QByteArrayList{"word-001", "quiz-001"};
    }
    void whatTheModelIsToldOfItMayName()
    {
        QFETCH(const ChatScope, scope);
        QFETCH(const QByteArrayList, replies);
        QFETCH(const QByteArrayList, references);
        for (const QByteArray &reply : replies)
            m_backend->answer(reply);
        waitFor(m_chat->scopeBlock(scope));
        // This tool takes any reference, and fails with one that isn't known.
        for (const QByteArray &reference : references) {
            const auto found =
                m_chat->executeReadOnlyWithEvidence(u"get_word_examples"_s, {{"wordId", reference}}, u"ko"_s);
            waitFor(ended(found));
            QVERIFY2(!found.failure(), reference);
        }
    }

    void goesOnWithoutWhatItCannotGet()
    {
        m_backend->answer("{}", 500);
        const ChatScope scope = chatScope(WordChatScope{u"w"_s});
        QCOMPARE(waitFor(m_chat->scopeBlock(scope)),
                 u"SCOPE: context unavailable — ask the user to restate which word or wordbook they mean."_s);
        QCOMPARE(waitFor(m_chat->titleForScope(scope)), u"대화"_s);
    }

    void findsTheSessionOfAQuiz()
    {
        answerWith(quiz());
        const QuizScope card{.sessionId = u"quiz"_s, .term = u"犬"_s, .rating = 2, .date = u"2026-03-05"_s};
        const ChatScope found = waitFor(m_chat->resolveScope(chatScope(card)));
        QCOMPARE(m_backend->lines(), QByteArrayList{"POST /v1/ai/quiz-sessions/by-date/2026-03-05"});
        const auto &resolved = std::get<QuizScope>(*found);
        QCOMPARE(resolved.sessionId, u"quiz-001-abc"_s);
        QCOMPARE(resolved.rating, 2);
        QVERIFY(resolved.summary);
        QCOMPARE(waitFor(m_chat->titleForScope(found)), u"2026-03-05"_s);
        QCOMPARE(m_backend->requests.size(), 1);
        QCOMPARE(waitFor(m_chat->resolveScope(found)), found);

        const ChatScope practised =
            waitFor(m_chat->resolveScope(chatScope(QuizScope{.sessionId = u"practice"_s, .wordId = u"w"_s})));
        QCOMPARE(std::get<WordChatScope>(*practised).wordId, u"w"_s);
        for (const QString &session : {u"practice"_s, u"quiz"_s, QString()})
            QVERIFY_THROWS_EXCEPTION(std::runtime_error,
                                     waitFor(m_chat->resolveScope(chatScope(QuizScope{.sessionId = session}))));
    }

    void titlesAQuizCardByItsWord()
    {
        answerWith(word());
        QCOMPARE(waitFor(m_chat->titleForScope(chatScope(QuizScope{.sessionId = u"quiz"_s, .wordId = u"w"_s}))),
                 u"犬 퀴즈"_s);
        QCOMPARE(waitFor(m_chat->titleForScope(chatScope(QuizScope{}))), u"퀴즈"_s);
        QCOMPARE(waitFor(m_chat->titleForScope(generalScope())), u"일반 대화"_s);
    }

    void tellsTheBackendWhatAConversationIsAbout()
    {
        answerWith(AiContextRequest{.scope = u"wordbook"_s});
        waitFor(m_chat->bindContext(u"wordbook:b#1"_s, chatScope(WordbookScope{u"b"_s})));
        QCOMPARE(m_backend->lines(),
                 QByteArrayList{"POST /v1/ai/contexts {\"quizSessionId\":null,\"scope\":\"wordbook\",\"sessionKey\":"
                                "\"wordbook:b#1\",\"wordId\":null,\"wordbookId\":\"b\"}"});
    }
};

QTEST_GUILESS_MAIN(ScopeContextTest)
#include "scope_context_test.moc"
