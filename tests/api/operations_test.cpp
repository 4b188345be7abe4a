/*
 * Runs the API clients against a development server and checks that the replies agree with each
 * other. The server is started once for all tests, while init() makes a new client and logs in as
 * the learner before each of them. What a test changes on the server is therefore still there for
 * the next one, which is why some steps put things back. Many calls have no check of their own:
 * waitFor() throws if the call fails, so getting past it is the check.
 */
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
    // Replaced before each test and logged in as the learner. It is declared after the server and
    // so is destroyed before it.
    std::unique_ptr<TamiroApiClient> api;
    const QString ko = u"ko"_s;

    // Each client gets a secure store of its own, so two of them can be signed in as different
    // users at the same time. The server must be running, as its address is taken here.
    std::unique_ptr<TamiroApiClient> newClient()
    {
        const auto stack = buildHttpStack(
            u"1.0.0"_s, server->url().toUtf8(), [] { return Task<>::ready(); },
            std::make_shared<BreakableSecureStore>());
        return std::make_unique<TamiroApiClient>(stack.client);
    }
    // The bare form of 36 characters, for identifiers that the client chooses, such as those of
    // reviews and uploads.
    static QString newId() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }
    // Gives the newest word. With an empty list value(0) returns an empty WordResponse, whose id
    // is empty, and does not fail here.
    WordResponse anyWord()
    {
        return waitFor(api->wordController()->list({.limit = 1, .sort = u"newest"_s})).words.value(0);
    }

private Q_SLOTS:
    // QTest calls this once, before the first init(), which needs the address of the server.
    void initTestCase() { server = std::make_unique<DevServer>(); }
    // QTest calls this before each test. The password here must be the one account() leaves
    // behind.
    void init()
    {
        api = newClient();
        const auto user =
            waitFor(api->authController()->login({.email = u"learner@tamiro.test"_s, .password = u"tamiro123"_s}));
        QVERIFY(user.passwordSet);
    }

    // Signing up, signing in and deleting are done with a second client, so the learner's session
    // in api is untouched. Only the last part changes the learner's own account.
    void account()
    {
        const auto other = newClient();
        const QString email = u"new@tamiro.test"_s, password = u"Tamiro-1234"_s;
        const auto auth = other->authController();
        waitFor(auth->signup(
            {.email = email, .jlptLevel = 5, .password = password, .privacyAgreed = true, .termsAgreed = true}));
        waitFor(auth->resendVerification({email}));
        waitFor(auth->passwordResetRequest({email}));

        // The development server accepts "dev:" and an address in place of a real token from the
        // provider.
        const auto user = waitFor(other->googleOAuthController()->signIn({.idToken = u"dev:somebody@example.com"_s}));
        QVERIFY(user.googleLinked);
        // Asking for the current user shows that the session now belongs to this sign-in and no
        // longer to the sign-up above.
        QCOMPARE(waitFor(auth->me()), user);
        waitFor(other->accountController()->consentTerms());
        // Ends the session first, so the next sign-in starts without one.
        waitFor(auth->logout());
        waitFor(other->appleOAuthController()->signInWithApple(
            {AppleAuthorizationCode(u"code"_s), AppleIdentityToken(u"dev:third@example.com"_s)}));
        // Concerns the account the second client is signed in to, so the learner remains for the
        // other tests.
        waitFor(other->accountController()->delete2());

        // The learner's password changes here, and the linking calls below must already give the
        // new one.
        waitFor(api->authController()->changePassword({.currentPassword = u"tamiro123"_s, .newPassword = password}));
        const auto profile = api->profileController();
        waitFor(profile->linkGoogle({.currentPassword = password, .idToken = u"dev:learner@example.com"_s}));
        // Unnamed values follow the order of the fields: code, current password, token.
        const auto linked = waitFor(profile->linkApple(
            {AppleAuthorizationCode(u"code"_s), password, AppleIdentityToken(u"dev:learner@example.com"_s)}));
        QVERIFY(linked.googleLinked && linked.appleLinked);
        // Puts the first password back. Without this the login in init() would fail for each test
        // that follows.
        waitFor(api->authController()->changePassword({.currentPassword = password, .newPassword = u"tamiro123"_s}));
    }

    void profile()
    {
        const auto before = waitFor(api->profileController()->getV1Profile());
        // Only the nickname is set and the other fields go out as null. The unchanged level below
        // shows that null means "leave as it is" and does not clear the value.
        const auto after = waitFor(api->profileController()->update({.nickname = u"미나"_s}));
        QCOMPARE(after.nickname, u"미나"_s);
        QCOMPARE(after.jlptLevel, before.jlptLevel);

        // The upload is labelled as a JPEG, so a real one is encoded here. Checking save() keeps a
        // missing JPEG plugin from looking like a failure of the server.
        QByteArray picture;
        QBuffer buffer(&picture);
        QImage image(32, 32, QImage::Format_RGB32);
        image.fill(Qt::red);
        QVERIFY(image.save(&buffer, "JPG"));
        QVERIFY(waitFor(api->avatarController()->upload(picture)).avatarUrl);
    }

    // Follows one word from its dictionary entry through creating, reading, editing, mastering and
    // searching to its deletion.
    void words()
    {
        // The text is an inflected form of 食べる, so the lookup has to find entries by more than
        // their exact spelling.
        const auto found =
            waitFor(api->dictionaryController()->lookup1({.q = u"食べました"_s, .locale = ko, .expand = false}));
        QVERIFY(!found.data.isEmpty());
        // value() throws if the entry has no id, so no word is created with an empty one.
        const QString entry = found.data.first().id.value();
        const auto words = api->wordController();
        const auto created = waitFor(words->create(
            {.dictionaryEntryId = entry, .meaning = u"시험"_s, .reading = u"しけん"_s, .term = u"試験の言葉"_s}, ko));
        QCOMPARE(waitFor(words->get1(created.id, ko)), created);
        // Sends the notes alone; the term must come back as it was.
        const auto edited = waitFor(words->update1({.notes = u"메모"_s}, created.id, ko));
        QCOMPARE(edited.notes, u"메모"_s);
        QCOMPARE(edited.term, created.term);
        QVERIFY(waitFor(words->setMastered({true}, created.id, ko)).masteredAt);
        // Expects a single hit, so the learner must have no other word that matches this term.
        QCOMPARE(waitFor(words->search({.q = created.term, .locale = ko})).totalCount, 1);
        // Two terms are asked for and only the one just created may come back. The outer braces
        // make the request, the inner ones its list.
        QCOMPARE(waitFor(words->existingTerms({{created.term, u"無い言葉"_s}})).existing, QStringList(created.term));
        waitFor(words->delete_(created.id));

        const auto examples = api->wordExampleController();
        // The list for one entry and the batch with just that entry must give the same examples.
        const auto ofEntry = waitFor(examples->listForEntry(entry)).examples;
        QCOMPARE(waitFor(examples->batch1({{entry}})).examplesByEntry.value(entry), ofEntry);
    }

    // First takes a book of the learner's own from creation to deletion, then uses a shared book
    // that belongs to somebody else.
    void wordbooks()
    {
        const auto books = api->wordbookController();
        const auto book = waitFor(books->create1({.name = u"새 단어장"_s}));
        QCOMPARE(waitFor(books->get2(book.id)), book);
        // Sends only a description, so the name must stay.
        QCOMPARE(waitFor(books->update2({.description = u"설명"_s}, book.id)).name, book.name);
        const QString word = anyWord().id;
        QCOMPARE(waitFor(books->addWord({word}, book.id)).wordId, word);
        // The word is already in the book, so nothing is added, and the total below stays at 1
        // instead of 2.
        QCOMPARE(waitFor(books->addWords({{word}}, book.id)).added, 0);
        QCOMPARE(waitFor(books->getWords(book.id, {.offset = 0, .locale = ko})).totalCount, 1);
        QVERIFY(waitFor(books->forWord(word)).wordbooks.size() > 0);
        waitFor(books->removeWord(book.id, word));
        waitFor(books->delete1(book.id));
        // The book made above is deleted by now, so the learner must have another one.
        QVERIFY(waitFor(books->list1()).wordbooks.size() > 0);

        const auto shared = waitFor(books->shared()).wordbooks;
        // System books are passed over, since the steps below copy and report the book and block
        // its owner.
        const auto others = std::find_if(shared.begin(), shared.end(), [](const auto &one) { return !one.system; });
        // Must come before the first use of others, which points to no book if the search found
        // none.
        QVERIFY(others != shared.end());
        QCOMPARE(waitFor(books->subscribe(others->id)).wordbookId, others->id);
        QVERIFY(waitFor(books->subscribed()).wordbooks.size() > 0);
        waitFor(books->unsubscribe(others->id));
        const auto copy = waitFor(books->copy({.name = u"사본"_s}, others->id));
        QCOMPARE(copy.wordCount, others->wordCount);
        waitFor(books->report({u"이상해요"_s}, others->id));
        // Placed after the last use of the book, because it blocks the book's owner.
        waitFor(api->userBlockController()->block(others->ownerId));
    }

    void dictionary()
    {
        const auto dictionary = api->dictionaryController();
        const QString term = u"食べる"_s;
        // One known term and one that no entry has: the first is used further down, the second
        // must be listed as missing.
        const auto batch = waitFor(dictionary->batch({.locale = ko, .terms = {term, u"ぬぬぬぬ"_s}}));
        QCOMPARE(batch.missing, QStringList(u"ぬぬぬぬ"_s));
        const auto segments = waitFor(dictionary->segment({{u"朝ご飯を食べました"_s}}));
        // The sentence contains 食べました, and its segment must lead back to the base form 食べる.
        QVERIFY(std::any_of(segments.terms.begin(), segments.terms.end(),
                            [&](const SegmentedTerm &one) { return one.base == term; }));

        // If the term was not found, the two value() calls give an empty entry, and asking for its
        // unset id throws here, before a request with an empty id can be made.
        const QString entry = batch.found.value(term).value(0).id.value();
        QVERIFY(waitFor(api->dictionaryEntrySiblingController()->listSiblingsForEntry(entry, ko)).siblings.size() > 0);
        waitFor(api->idiomController()->listIdiomsForEntry(entry));
        waitFor(api->dictionaryContentRequestController()->requestEntryContent({}, entry));
        waitFor(api->dictionaryWordRequestController()->requestMissingWord({u"ぬぬぬぬ"_s}));
        waitFor(api->dictionaryErrorReportController()->reportDictionaryError(
            {.detail = SubmitErrorReportRequestDetail::Reading, .dictionaryEntryId = entry, .note = u"?"_s}));

        QVERIFY(waitFor(api->kanjiController()->lookup({.c = u"食"_s, .locale = ko})).readings.size() > 0);
        // Needs at least five idioms on the server, as the limit only sets the upper bound.
        QCOMPARE(waitFor(api->idiomBrowseController()->browseIdioms({.limit = 5, .offset = 0})).idioms.size(), 5);

        const auto grammar = api->grammarController();
        // The level is taken from the server's own list, so the points asked for next belong to a
        // level it knows.
        const int level = waitFor(grammar->listGrammarLevels()).levels.value(0).jlptLevel;
        const auto points = waitFor(grammar->browseGrammarPoints({.limit = 50, .level = level})).items;
        QCOMPARE(waitFor(grammar->getGrammarPoint(points.value(0).id)).title, points.value(0).title);
    }

    // Rates one card, corrects the rating and looks for the result in the history and the totals.
    // The order matters: the totals need the review, and the reset at the end removes it.
    void study()
    {
        const auto study = api->studyController();
        const auto settings = waitFor(study->getSettings());
        // Changes the session size alone; the order of new cards must not move with it.
        QCOMPARE(waitFor(study->updateSettings({.sessionSize = 15})).newCardOrder, settings.newCardOrder);
        // The day comes from the server and not from the clock of this machine, as the two may
        // differ around midnight. It is sent as text such as 2025-03-09.
        const auto day = waitFor(study->getQuizDeck(ko)).studyDate.date().toString(Qt::ISODate);
        const auto due = waitFor(study->due({.limit = 5, .locale = ko})).cards;
        const auto fresh = waitFor(study->newPool({.count = 5, .locale = ko})).words;
        // Prefers a word that was never studied and takes a due one if there is none.
        const QString word = fresh.isEmpty() ? due.value(0).word.id : fresh.first().id;
        QCOMPARE(waitFor(study->resolveQuizDeck({.studyDate = day, .wordIds = {word}}, ko)).cards.size(), 1);
        waitFor(study->dueCount());

        // The reviewId is chosen here and not by the server, so the correction below can name the
        // same review.
        RecordReviewRequest rating{.cardState = 1,
                                   .cardType = u"word"_s,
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
        // Only the quality changes. The correction carries the same reviewId and the revision from
        // the first reply, which tells the server which state it is meant to replace.
        rating.quality = 2;
        waitFor(study->correctReview({.expectedRevision = rated.revision.value(), .review = rating},
                                     rating.reviewId.value()));
        QCOMPARE(waitFor(study->progress(word)).wordId, word);
        const auto report = waitFor(study->historyDetail(day, ko));
        // The history must show the corrected 2 for this word and not only the first rating of 3.
        QVERIFY(std::any_of(report.cards.begin(), report.cards.end(),
                            [&](const auto &card) { return card.word.id == word && card.quality == 2; }));

        QVERIFY(waitFor(study->history()).days.size() > 0);
        QVERIFY(waitFor(study->recentDailyStats(1)).stats.size() <= 1);
        // Expects exactly 1 here and for writing, so nothing may have counted a practice for this
        // learner earlier on the same server.
        QCOMPARE(waitFor(study->incrementPractice({false})).practiceCount, 1);
        QCOMPARE(waitFor(study->incrementWriting({false})).writingCount, 1);
        waitFor(study->streak());
        QVERIFY(waitFor(study->totalReviewed()).total > 0);
        waitFor(study->cardStateDistribution());
        QVERIFY(waitFor(study->achievements()).achievements.size() > 0);

        const auto quizzes = api->aiContextController();
        waitFor(quizzes->listAiQuizMistakes({.limit = 5, .offset = 0}));
        // Needs a quiz session on the server already. The same one must be found by its id and by
        // its study date.
        const auto session = waitFor(quizzes->listAiQuizSessions({.limit = 5})).sessions.value(0);
        QCOMPARE(waitFor(quizzes->getAiQuizSession(session.id)).id, session.id);
        QCOMPARE(waitFor(quizzes->resolveAiQuizSessionOn(session.studyDate.date().toString(Qt::ISODate))).id,
                 session.id);
        const AiContextRequest context{.scope = u"general"_s, .sessionKey = u"general"_s};
        QCOMPARE(waitFor(quizzes->bindAiContext(context)), context);

        // Has to be last: the checks above need the review, and the total must be 0 afterwards.
        waitFor(study->reset());
        QCOMPARE(waitFor(study->totalReviewed()).total, 0);
    }

    // Covers the backup and then the archive. The archive is written in steps that depend on each
    // other: consent, start, part, commit, and only then reading.
    void conversations()
    {
        const auto backup = api->aiBackupController();
        QVERIFY(waitFor(backup->acceptAiUseConsent({})).accepted);
        const auto copy = waitFor(backup->getAiBackupInfo());
        // There may be no backup, in which case only the consent is tested. Deleting names the
        // revision that was just read.
        if (copy.exists) {
            QCOMPARE(waitFor(backup->downloadAiBackup()).revision, copy.revision);
            waitFor(backup->deleteAiBackup(copy.revision.value()));
        }
        waitFor(backup->revokeAiUseConsent());

        const auto archive = api->aiArchiveController();
        // The consent gives the generation, which each later archive call that takes one must
        // repeat.
        const QString generation = waitFor(archive->acceptAiArchiveConsent({})).generation.value();
        const QString upload = newId(), messages = uR"([{"text":"안녕"}])"_s;
        // Announces one message in one part, so exactly one part, number 0, has to follow before
        // the commit.
        waitFor(archive->startAiArchiveUpload({.generation = generation,
                                               .messageCount = 1,
                                               .metadataJson = uR"({"sessionKey":"s"})"_s,
                                               .partCount = 1,
                                               .sessionKey = u"s"_s,
                                               .uploadId = upload}));
        waitFor(archive->putAiArchivePart({.generation = generation, .messagesJson = messages}, upload, 0));
        waitFor(archive->commitAiArchiveUpload({generation}, upload));
        // This is the revision of the whole archive, used for listing and deleting. Reading a part
        // takes the revision of its session instead, from the page below.
        const QString revision = waitFor(archive->getAiArchiveInfo()).revision.value();
        const auto page = waitFor(archive->getAiArchiveSessions({.generation = generation, .revision = revision}));
        QCOMPARE(page.sessions.size(), 1);
        // The messages must come back as the very text that was sent, not merely as equal JSON.
        QCOMPARE(waitFor(archive->getAiArchivePart({.generation = generation,
                                                    .sessionKey = u"s"_s,
                                                    .revision = page.sessions.first().revision,
                                                    .part = 0}))
                     .messagesJson,
                 messages);
        waitFor(archive->deleteAiArchive({.generation = generation, .revision = revision, .requestId = newId()}));
    }

    void repliesAndFeedback()
    {
        const auto ratings = api->aiFeedbackController();
        // A new id that belongs to no stored reply, so rating must work without the server knowing
        // the message.
        const QString message = newId();
        waitFor(ratings->rateAiResponse({AiFeedbackRequestRating::Helpful}, message));
        QCOMPARE(waitFor(ratings->getAiFeedback()).value(0).rating, AiFeedbackResponseRating::Helpful);
        waitFor(ratings->removeAiFeedback(message));
        // Expects no rating at all, so no other test may leave one behind for the learner.
        QVERIFY(waitFor(ratings->getAiFeedback()).isEmpty());
        waitFor(api->aiReportController()->reportAiResponse(
            {.engine = AiReportRequestEngine::Claude, .messageId = message, .note = u"틀려요"_s, .response = u"…"_s}));
        waitFor(api->telemetryController()->recordAiEvent({.event = u"chat.inference_done"_s,
                                                           .modelVariant = u"m"_s,
                                                           .platform = u"windows"_s,
                                                           .scope = u"general"_s}));

        waitFor(api->feedbackController()->submitFeedback(
            {.category = FeedbackRequestCategory::TtsWriting, .message = u"좋아요"_s}));
        // Asks for app feedback only, so the AI report sent above cannot be the first item.
        const auto sent = waitFor(
            api->feedbackController()->listAuthoredFeedbackHistory({.kind = AuthoredFeedbackKind::AppFeedback}));
        QCOMPARE(sent.items.value(0).note, u"좋아요"_s);
        waitFor(api->surveyController()->status());
        QCOMPARE(waitFor(api->surveyController()->submitByMilestone({.satQuiz = 4}, 3)).satQuiz, 4);
    }

    void devices()
    {
        const auto push = api->notificationController();
        waitFor(push->registerToken({.locale = ko, .platform = u"windows"_s, .token = u"t"_s}));
        waitFor(push->unregisterToken(u"t"_s));

        // The browser side begins the request, so it is sent by a plain DevClient without the
        // learner's session. The learner then only looks at it and approves it.
        const auto begun = DevClient(server->port()).post("/v1/extension-auth/requests", {{"clientName", "Browser"}});
        const QString request = ExtensionAuthDetailsResponse::fromJson(begun.json).requestId;
        const auto extension = api->extensionAuthController();
        // Read before the approval, to show that approving is what changes the status.
        QCOMPARE(waitFor(extension->getExtensionAuthRequest(request)).status,
                 ExtensionAuthDetailsResponseStatus::Pending);
        QCOMPARE(waitFor(extension->approveExtensionAuthRequest(request)).status,
                 ExtensionAuthDetailsResponseStatus::Approved);
    }
};

// QImage and QBuffer work without a window system, so a QCoreApplication is enough.
QTEST_GUILESS_MAIN(OperationsTest)
#include "operations_test.moc"
