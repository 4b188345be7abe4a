#include "api/account_client.h"
#include "api/ai_archive_client.h"
#include "api/ai_backup_client.h"
#include "api/ai_context_client.h"
#include "api/ai_feedback_client.h"
#include "api/dictionary_client.h"
#include "api/extension_auth_client.h"
#include "api/feedback_client.h"
#include "api/grammar_client.h"
#include "api/idiom_client.h"
#include "api/kanji_client.h"
#include "api/notification_client.h"
#include "api/profile_client.h"
#include "api/study_client.h"
#include "api/survey_client.h"
#include "api/tamiro_api_client.h"
#include "api/telemetry_client.h"
#include "api/user_block_client.h"
#include "api/word_client.h"
#include "api/wordbook_client.h"
#include "app/data/services/http_factory.h"
#include "platform/async/wait_for.h"
#include "tests/support/breakable_secure_store.h"
#include "tests/support/dev_server.h"

#include <QBuffer>
#include <QImage>
#include <QTest>
#include <QUuid>

// Every operation once, against the development server: that both sides mean the same by openapi.yaml.
class OperationsTest : public QObject
{
    Q_OBJECT
    std::unique_ptr<DevServer> server;
    std::unique_ptr<TamiroApiClient> api;
    const QString ko = QStringLiteral("ko");

    std::unique_ptr<TamiroApiClient> newClient()
    {
        const auto stack = buildHttpStack(
            QStringLiteral("1.0.0"), server->url().toUtf8(), [] { return Task<>::ready(); },
            std::make_shared<BreakableSecureStore>());
        return std::make_unique<TamiroApiClient>(stack.client);
    }
    static QString newId() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }
    WordResponse anyWord()
    {
        return waitFor(api->wordController()->list({.limit = 1, .sort = QStringLiteral("newest")})).words.value(0);
    }

private Q_SLOTS:
    void initTestCase() { server = std::make_unique<DevServer>(); }
    void init()
    {
        api = newClient();
        const auto user = waitFor(api->authController()->login(
            {.email = QStringLiteral("learner@tamiro.test"), .password = QStringLiteral("tamiro123")}));
        QVERIFY(user.passwordSet);
    }

    void account()
    {
        const auto other = newClient();
        const QString email = QStringLiteral("new@tamiro.test"), password = QStringLiteral("Tamiro-1234");
        const auto auth = other->authController();
        waitFor(auth->signup(
            {.email = email, .jlptLevel = 5, .password = password, .privacyAgreed = true, .termsAgreed = true}));
        waitFor(auth->resendVerification({email}));
        waitFor(auth->passwordResetRequest({email}));

        const auto user =
            waitFor(other->googleOAuthController()->signIn({.idToken = QStringLiteral("dev:somebody@example.com")}));
        QVERIFY(user.googleLinked);
        QCOMPARE(waitFor(auth->me()), user);
        waitFor(other->accountController()->consentTerms());
        waitFor(auth->logout());
        waitFor(other->appleOAuthController()->signInWithApple(
            {AppleAuthorizationCode(QStringLiteral("code")),
             AppleIdentityToken(QStringLiteral("dev:third@example.com"))}));
        waitFor(other->accountController()->delete2());

        waitFor(api->authController()->changePassword(
            {.currentPassword = QStringLiteral("tamiro123"), .newPassword = password}));
        const auto profile = api->profileController();
        waitFor(
            profile->linkGoogle({.currentPassword = password, .idToken = QStringLiteral("dev:learner@example.com")}));
        const auto linked =
            waitFor(profile->linkApple({AppleAuthorizationCode(QStringLiteral("code")), password,
                                        AppleIdentityToken(QStringLiteral("dev:learner@example.com"))}));
        QVERIFY(linked.googleLinked && linked.appleLinked);
        waitFor(api->authController()->changePassword(
            {.currentPassword = password, .newPassword = QStringLiteral("tamiro123")}));
    }

    void profile()
    {
        const auto before = waitFor(api->profileController()->getV1Profile());
        const auto after = waitFor(api->profileController()->update({.nickname = QStringLiteral("미나")}));
        QCOMPARE(after.nickname, QStringLiteral("미나"));
        QCOMPARE(after.jlptLevel, before.jlptLevel);

        QByteArray picture;
        QBuffer buffer(&picture);
        QImage image(32, 32, QImage::Format_RGB32);
        image.fill(Qt::red);
        QVERIFY(image.save(&buffer, "JPG"));
        QVERIFY(waitFor(api->avatarController()->upload(picture)).avatarUrl);
    }

    void words()
    {
        const auto found = waitFor(
            api->dictionaryController()->lookup1({.q = QStringLiteral("食べました"), .locale = ko, .expand = false}));
        QVERIFY(!found.data.isEmpty());
        const QString entry = found.data.first().id.value();
        const auto words = api->wordController();
        const auto created = waitFor(words->create({.dictionaryEntryId = entry,
                                                    .meaning = QStringLiteral("시험"),
                                                    .reading = QStringLiteral("しけん"),
                                                    .term = QStringLiteral("試験の言葉")},
                                                   ko));
        QCOMPARE(waitFor(words->get1(created.id, ko)), created);
        const auto edited = waitFor(words->update1({.notes = QStringLiteral("메모")}, created.id, ko));
        QCOMPARE(edited.notes, QStringLiteral("메모"));
        QCOMPARE(edited.term, created.term);
        QVERIFY(waitFor(words->setMastered({true}, created.id, ko)).masteredAt);
        QCOMPARE(waitFor(words->search({.q = created.term, .locale = ko})).totalCount, 1);
        QCOMPARE(waitFor(words->existingTerms({{created.term, QStringLiteral("無い言葉")}})).existing,
                 QStringList(created.term));
        waitFor(words->delete_(created.id));

        const auto examples = api->wordExampleController();
        const auto ofEntry = waitFor(examples->listForEntry(entry)).examples;
        QCOMPARE(waitFor(examples->batch1({{entry}})).examplesByEntry.value(entry), ofEntry);
    }

    void wordbooks()
    {
        const auto books = api->wordbookController();
        const auto book = waitFor(books->create1({.name = QStringLiteral("새 단어장")}));
        QCOMPARE(waitFor(books->get2(book.id)), book);
        QCOMPARE(waitFor(books->update2({.description = QStringLiteral("설명")}, book.id)).name, book.name);
        const QString word = anyWord().id;
        QCOMPARE(waitFor(books->addWord({word}, book.id)).wordId, word);
        QCOMPARE(waitFor(books->addWords({{word}}, book.id)).added, 0);
        QCOMPARE(waitFor(books->getWords(book.id, {.offset = 0, .locale = ko})).totalCount, 1);
        QVERIFY(waitFor(books->forWord(word)).wordbooks.size() > 0);
        waitFor(books->removeWord(book.id, word));
        waitFor(books->delete1(book.id));
        QVERIFY(waitFor(books->list1()).wordbooks.size() > 0);

        const auto shared = waitFor(books->shared()).wordbooks;
        const auto others = std::find_if(shared.begin(), shared.end(), [](const auto &one) { return !one.system; });
        QVERIFY(others != shared.end());
        QCOMPARE(waitFor(books->subscribe(others->id)).wordbookId, others->id);
        QVERIFY(waitFor(books->subscribed()).wordbooks.size() > 0);
        waitFor(books->unsubscribe(others->id));
        const auto copy = waitFor(books->copy({.name = QStringLiteral("사본")}, others->id));
        QCOMPARE(copy.wordCount, others->wordCount);
        waitFor(books->report({QStringLiteral("이상해요")}, others->id));
        waitFor(api->userBlockController()->block(others->ownerId));
    }

    void dictionary()
    {
        const auto dictionary = api->dictionaryController();
        const QString term = QStringLiteral("食べる");
        const auto batch = waitFor(dictionary->batch({.locale = ko, .terms = {term, QStringLiteral("ぬぬぬぬ")}}));
        QCOMPARE(batch.missing, QStringList(QStringLiteral("ぬぬぬぬ")));
        const auto segments = waitFor(dictionary->segment({{QStringLiteral("朝ご飯を食べました")}}));
        QVERIFY(std::any_of(segments.terms.begin(), segments.terms.end(),
                            [&](const SegmentedTerm &one) { return one.base == term; }));

        const QString entry = batch.found.value(term).value(0).id.value();
        QVERIFY(waitFor(api->dictionaryEntrySiblingController()->listSiblingsForEntry(entry, ko)).siblings.size() > 0);
        waitFor(api->idiomController()->listIdiomsForEntry(entry));
        waitFor(api->dictionaryContentRequestController()->requestEntryContent({}, entry));
        waitFor(api->dictionaryWordRequestController()->requestMissingWord({QStringLiteral("ぬぬぬぬ")}));
        waitFor(api->dictionaryErrorReportController()->reportDictionaryError(
            {.detail = SubmitErrorReportRequestDetail::Reading,
             .dictionaryEntryId = entry,
             .note = QStringLiteral("?")}));

        QVERIFY(waitFor(api->kanjiController()->lookup({.c = QStringLiteral("食"), .locale = ko})).readings.size() > 0);
        QCOMPARE(waitFor(api->idiomBrowseController()->browseIdioms({.limit = 5, .offset = 0})).idioms.size(), 5);

        const auto grammar = api->grammarController();
        const int level = waitFor(grammar->listGrammarLevels()).levels.value(0).jlptLevel;
        const auto points = waitFor(grammar->browseGrammarPoints({.limit = 50, .level = level})).items;
        QCOMPARE(waitFor(grammar->getGrammarPoint(points.value(0).id)).title, points.value(0).title);
    }

    void study()
    {
        const auto study = api->studyController();
        const auto settings = waitFor(study->getSettings());
        QCOMPARE(waitFor(study->updateSettings({.sessionSize = 15})).newCardOrder, settings.newCardOrder);
        const auto day = waitFor(study->getQuizDeck(ko)).studyDate.date().toString(Qt::ISODate);
        const auto due = waitFor(study->due({.limit = 5, .locale = ko})).cards;
        const auto fresh = waitFor(study->newPool({.count = 5, .locale = ko})).words;
        const QString word = fresh.isEmpty() ? due.value(0).word.id : fresh.first().id;
        QCOMPARE(waitFor(study->resolveQuizDeck({.studyDate = day, .wordIds = {word}}, ko)).cards.size(), 1);
        waitFor(study->dueCount());

        RecordReviewRequest rating{.cardState = 1,
                                   .cardType = QStringLiteral("word"),
                                   .difficulty = 5.5,
                                   .easeFactor = 2.5,
                                   .nextReview = DateTime::now(),
                                   .quality = 3,
                                   .reviewId = newId(),
                                   .stability = 1.25,
                                   .studyDate = day,
                                   .wordId = word};
        const auto rated = waitFor(study->review(rating));
        QCOMPARE(rated.reviewId, rating.reviewId);
        QCOMPARE(rated.progress.stability, 1.25);
        rating.quality = 2;
        waitFor(study->correctReview({.expectedRevision = rated.revision.value(), .review = rating},
                                     rating.reviewId.value()));
        QCOMPARE(waitFor(study->progress(word)).wordId, word);
        const auto report = waitFor(study->historyDetail(day, ko));
        QVERIFY(std::any_of(report.cards.begin(), report.cards.end(),
                            [&](const auto &card) { return card.word.id == word && card.quality == 2; }));

        QVERIFY(waitFor(study->history()).days.size() > 0);
        QVERIFY(waitFor(study->recentDailyStats(1)).stats.size() <= 1);
        QCOMPARE(waitFor(study->incrementPractice({false})).practiceCount, 1);
        QCOMPARE(waitFor(study->incrementWriting({false})).writingCount, 1);
        waitFor(study->streak());
        QVERIFY(waitFor(study->totalReviewed()).total > 0);
        waitFor(study->cardStateDistribution());
        QVERIFY(waitFor(study->achievements()).achievements.size() > 0);

        const auto quizzes = api->aiContextController();
        waitFor(quizzes->listAiQuizMistakes({.limit = 5, .offset = 0}));
        const auto session = waitFor(quizzes->listAiQuizSessions({.limit = 5})).sessions.value(0);
        QCOMPARE(waitFor(quizzes->getAiQuizSession(session.id)).id, session.id);
        QCOMPARE(waitFor(quizzes->resolveAiQuizSessionOn(session.studyDate.date().toString(Qt::ISODate))).id,
                 session.id);
        const AiContextRequest context{.scope = QStringLiteral("general"), .sessionKey = QStringLiteral("general")};
        QCOMPARE(waitFor(quizzes->bindAiContext(context)), context);

        waitFor(study->reset());
        QCOMPARE(waitFor(study->totalReviewed()).total, 0);
    }

    void conversations()
    {
        const auto backup = api->aiBackupController();
        QVERIFY(waitFor(backup->acceptAiUseConsent({})).accepted);
        const auto copy = waitFor(backup->getAiBackupInfo());
        if (copy.exists) {
            QCOMPARE(waitFor(backup->downloadAiBackup()).revision, copy.revision);
            waitFor(backup->deleteAiBackup(copy.revision.value()));
        }
        waitFor(backup->revokeAiUseConsent());

        const auto archive = api->aiArchiveController();
        const QString generation = waitFor(archive->acceptAiArchiveConsent({})).generation.value();
        const QString upload = newId(), messages = QStringLiteral(R"([{"text":"안녕"}])");
        waitFor(archive->startAiArchiveUpload({.generation = generation,
                                               .messageCount = 1,
                                               .metadataJson = QStringLiteral(R"({"sessionKey":"s"})"),
                                               .partCount = 1,
                                               .sessionKey = QStringLiteral("s"),
                                               .uploadId = upload}));
        waitFor(archive->putAiArchivePart({.generation = generation, .messagesJson = messages}, upload, 0));
        waitFor(archive->commitAiArchiveUpload({generation}, upload));
        const QString revision = waitFor(archive->getAiArchiveInfo()).revision.value();
        const auto page = waitFor(archive->getAiArchiveSessions({.generation = generation, .revision = revision}));
        QCOMPARE(page.sessions.size(), 1);
        QCOMPARE(waitFor(archive->getAiArchivePart({.generation = generation,
                                                    .sessionKey = QStringLiteral("s"),
                                                    .revision = page.sessions.first().revision,
                                                    .part = 0}))
                     .messagesJson,
                 messages);
        waitFor(archive->deleteAiArchive({.generation = generation, .revision = revision, .requestId = newId()}));
    }

    void repliesAndFeedback()
    {
        const auto ratings = api->aiFeedbackController();
        const QString message = newId();
        waitFor(ratings->rateAiResponse({AiFeedbackRequestRating::Helpful}, message));
        QCOMPARE(waitFor(ratings->getAiFeedback()).value(0).rating, AiFeedbackResponseRating::Helpful);
        waitFor(ratings->removeAiFeedback(message));
        QVERIFY(waitFor(ratings->getAiFeedback()).isEmpty());
        waitFor(api->aiReportController()->reportAiResponse({.engine = AiReportRequestEngine::Claude,
                                                             .messageId = message,
                                                             .note = QStringLiteral("틀려요"),
                                                             .response = QStringLiteral("…")}));
        waitFor(api->telemetryController()->recordAiEvent({.event = QStringLiteral("chat.inference_done"),
                                                           .modelVariant = QStringLiteral("m"),
                                                           .platform = QStringLiteral("windows"),
                                                           .scope = QStringLiteral("general")}));

        waitFor(api->feedbackController()->submitFeedback(
            {.category = FeedbackRequestCategory::TtsWriting, .message = QStringLiteral("좋아요")}));
        const auto sent = waitFor(
            api->feedbackController()->listAuthoredFeedbackHistory({.kind = AuthoredFeedbackKind::AppFeedback}));
        QCOMPARE(sent.items.value(0).note, QStringLiteral("좋아요"));
        waitFor(api->surveyController()->status());
        QCOMPARE(waitFor(api->surveyController()->submitByMilestone({.satQuiz = 4}, 3)).satQuiz, 4);
    }

    void devices()
    {
        const auto push = api->notificationController();
        waitFor(
            push->registerToken({.locale = ko, .platform = QStringLiteral("windows"), .token = QStringLiteral("t")}));
        waitFor(push->unregisterToken(QStringLiteral("t")));

        const auto begun = DevClient(server->port()).post("/v1/extension-auth/requests", {{"clientName", "Browser"}});
        const QString request = ExtensionAuthDetailsResponse::fromJson(begun.json).requestId;
        const auto extension = api->extensionAuthController();
        QCOMPARE(waitFor(extension->getExtensionAuthRequest(request)).status,
                 ExtensionAuthDetailsResponseStatus::Pending);
        QCOMPARE(waitFor(extension->approveExtensionAuthRequest(request)).status,
                 ExtensionAuthDetailsResponseStatus::Approved);
    }
};

QTEST_GUILESS_MAIN(OperationsTest)
#include "operations_test.moc"
