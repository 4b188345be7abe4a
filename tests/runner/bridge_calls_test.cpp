#include "tests/support/scripted_bridge.h"

static QVariant answerOf(const Task<QVariant> &call) { return ScriptedBridge::answerOf(call); }

static QVariantMap vocabulary(const QVariantMap &changes = {})
{
    QVariantMap message{{u"kind"_s, u"vocabulary"_s},
                        {u"sequence"_s, 4},
                        {u"revision"_s, qint64(2)},
                        {u"phase"_s, u"ready"_s},
                        {u"code"_s, QString()},
                        {u"sourceText"_s, u"猫がいる"_s},
                        {u"rows"_s, QVariantList{QVariantMap{{u"id"_s, u"1"_s},
                                                             {u"term"_s, u"猫"_s},
                                                             {u"reading"_s, u"ねこ"_s},
                                                             {u"meaning"_s, u"고양이"_s},
                                                             {u"state"_s, u"ready"_s}}}},
                        {u"books"_s, QVariantList{QVariantMap{{u"id"_s, u"b"_s}, {u"name"_s, u"Games"_s}}}},
                        {u"bookId"_s, u"b"_s},
                        {u"bookStatus"_s, u"ready"_s},
                        {u"page"_s, 0},
                        {u"pages"_s, 1},
                        {u"total"_s, 1}};
    message.insert(changes);
    return message;
}

static QVariantMap action(const QVariantMap &changes = {})
{
    QVariantMap message{{u"sequence"_s, 4}, {u"revision"_s, 2}, {u"action"_s, u"add"_s}, {u"id"_s, u"1"_s}};
    message.insert(changes);
    return message;
}

// Rows whose whole message takes exactly this many bytes.
static QVariantMap vocabularyOf(qsizetype bytes)
{
    const auto sizeOf = [](const QVariantMap &message) {
        return QCborValue(QCborMap::fromVariantMap(message)).toCbor().size();
    };
    QVariantList rows;
    for (int i = 0; i < 200; ++i)
        rows << QVariantMap{{u"id"_s, QString::number(i)},
                            {u"term"_s, u"猫"_s},
                            {u"reading"_s, QString()},
                            {u"meaning"_s, QString(850, u'猫')},
                            {u"state"_s, u"ready"_s}};
    QVariantMap message = vocabulary({{u"rows"_s, rows}, {u"sourceText"_s, QString(1000, u'a')}});
    message[u"sourceText"_s] = QString(1000 + bytes - sizeOf(message), u'a');
    return message;
}

class BridgeCallsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void refuses_data()
    {
        QTest::addColumn<QString>("method");
        QTest::addColumn<QVariantMap>("arguments");
        QTest::addColumn<bool>("fromOverlay");
        QTest::addColumn<QString>("code");
        const auto row = [](const char *method, const QVariantMap &arguments, const QString &code,
                            bool fromOverlay = false) {
            QTest::addRow("%s, %s, %lld", method, qPrintable(code), arguments.size())
                << QString::fromLatin1(method) << arguments << fromOverlay << code;
        };
        const QVariantMap large{{u"bytes"_s, QByteArray(16 * 1024 * 1024 + 1, 'x')}};
        row("Status", {}, u"unknown_method"_s);
        row("configure", {{u"locale"_s, u"ja"_s}, {u"theme"_s, u"dark"_s}}, u"invalid_configuration"_s);
        row("configure", {{u"locale"_s, u"ko"_s}}, u"invalid_configuration"_s);
        row("enableShortcuts", {{u"enabled"_s, 1}}, u"invalid_shortcut_configuration"_s);
        row("openOcrSettings", {}, u"ocr_settings_unavailable"_s);
        row("captureOnce", {}, u"region_required"_s);
        row("captureImage", {}, u"region_required"_s);
        row("start", {{u"intervalMs"_s, 749}}, u"invalid_scan_interval"_s);
        row("start", {{u"intervalMs"_s, 10'001}, {u"more"_s, 1}}, u"invalid_scan_interval"_s);
        row("start", {{u"intervalMs"_s, 800.0}, {u"more"_s, 1}, {u"evenMore"_s, 1}}, u"invalid_scan_interval"_s);
        row("start", {{u"intervalMs"_s, 10'000}}, u"region_required"_s);
        row("start", {{u"intervalMs"_s, qint64(750)}, {u"more"_s, 1}}, u"region_required"_s);
        row("imageForSequence", {{u"sequence"_s, 1}, {u"more"_s, 1}}, u"invalid_sequence"_s);
        row("imageForSequence", {{u"sequence"_s, 1}}, u"ocr_image_unavailable"_s);
        row("readImage", {}, u"invalid_image"_s);
        row("readImage", large, u"invalid_image"_s);
        row("readHandwriting", {{u"bytes"_s, QByteArray()}}, u"invalid_image"_s);
        row("readHandwritingImage", {{u"bytes"_s, u"text"_s}}, u"invalid_image"_s);
        row("readQrImage", {}, u"qr_unsupported"_s);
        row("publishVocabulary", {}, u"invalid_vocabulary"_s);
        row("vocabularyAction", {}, u"overlay_endpoint_required"_s);
        row("selectTerm", {}, u"invalid_term"_s);
        row("configureProfileCapture", {{u"active"_s, false}, {u"running"_s, true}}, u"invalid_configuration"_s);
        row("configureLiveAi", {{u"enabled"_s, false}, {u"running"_s, true}}, u"invalid_configuration"_s);
        row("captureProfileRegions", {}, u"invalid_region"_s);
        for (const char *method :
             {"listProfileTargets", "captureProfileRegions", "recognizeProfileImage", "configureProfileCapture",
              "configureLiveAi", "resetSession", "imageForSequence", "publishVocabulary"})
            row(method, {}, u"main_endpoint_required"_s, true);
        row("vocabularyAction", action({{u"action"_s, u"Add"_s}}), u"invalid_vocabulary_action"_s, true);
        row("vocabularyAction", action(), u"vocabulary_stale"_s, true);
    }
    void refuses()
    {
        QFETCH(const QString, method);
        QFETCH(const QVariantMap, arguments);
        QFETCH(const bool, fromOverlay);
        QFETCH(const QString, code);
        ScriptedBridge scripted;
        waitFor(scripted.call(u"showOverlay"_s));
        Channels &caller = fromOverlay ? *scripted.host.overlay : *scripted.bridge->channels();
        QCOMPARE(answerOf(caller.call(u"tamiro/game-ocr"_s, method, arguments)), QVariant(code));
    }

    void takesOnlySoundVocabularies_data()
    {
        QTest::addColumn<QVariantMap>("message");
        QTest::addColumn<bool>("isSound");
        const QVariantMap row = vocabulary()[u"rows"_s].toList().first().toMap();
        const auto changedRow = [&](const QString &key, const QVariant &value) {
            QVariantMap changed = row;
            changed.insert(key, value);
            return QVariantMap{{u"rows"_s, QVariantList{changed}}};
        };
        const auto rows = [&](int count) {
            QVariantList rows;
            for (int i = 0; i < count; ++i)
                rows << changedRow(u"id"_s, QString::number(i))[u"rows"_s].toList();
            return QVariantMap{{u"rows"_s, rows}};
        };
        QTest::newRow("plain") << vocabulary() << true;
        QTest::newRow("translated") << vocabulary({{u"translationStatus"_s, u"ready"_s}, {u"translation"_s, u"x"_s}})
                                    << true;
        QTest::newRow("being translated")
            << vocabulary({{u"translationStatus"_s, u"loading"_s}, {u"translation"_s, QString()}}) << true;
        QTest::newRow("ready without text")
            << vocabulary({{u"translationStatus"_s, u"ready"_s}, {u"translation"_s, QString()}}) << false;
        QTest::newRow("only a translation") << vocabulary({{u"translation"_s, u"x"_s}}) << false;
        QTest::newRow("one more key") << vocabulary({{u"more"_s, 1}}) << false;
        QTest::newRow("another kind") << vocabulary({{u"kind"_s, u"ocr"_s}}) << false;
        QTest::newRow("past the last page") << vocabulary({{u"page"_s, 1}}) << false;
        QTest::newRow("no page") << vocabulary({{u"pages"_s, 0}}) << false;
        QTest::newRow("negative") << vocabulary({{u"total"_s, -1}}) << false;
        QTest::newRow("half a character") << vocabulary({{u"code"_s, QString(QChar(0xd800))}}) << false;
        QTest::newRow("long source") << vocabulary({{u"sourceText"_s, QString(5000, u'猫')}}) << true;
        QTest::newRow("too long source") << vocabulary({{u"sourceText"_s, QString(5001, u'a')}}) << false;
        QTest::newRow("200 rows") << vocabulary(rows(200)) << true;
        QTest::newRow("201 rows") << vocabulary(rows(201)) << false;
        QTest::newRow("unknown state") << vocabulary(changedRow(u"state"_s, u"gone"_s)) << false;
        QTest::newRow("another entry of a word") << vocabulary(changedRow(u"isFurther"_s, true)) << true;
        QTest::newRow("a word that the user has") << vocabulary(changedRow(u"registered"_s, true)) << true;
        QTest::newRow("row with one more key") << vocabulary(changedRow(u"more"_s, true)) << false;
        QTest::newRow("512 KiB") << vocabularyOf(512 * 1024) << true;
        QTest::newRow("512 KiB and a byte") << vocabularyOf(512 * 1024 + 1) << false;
    }
    void takesOnlySoundVocabularies()
    {
        QFETCH(const QVariantMap, message);
        QFETCH(const bool, isSound);
        ScriptedBridge scripted;
        QCOMPARE(answerOf(scripted.call(u"publishVocabulary"_s, message)),
                 isSound ? QVariant() : QVariant(u"invalid_vocabulary"_s));
        QCOMPARE(scripted.heard(u"vocabulary"_s), isSound ? QList{message} : QList<QVariantMap>());
    }

    void sendsWordActionsForTheShownVocabulary()
    {
        ScriptedBridge scripted;
        waitFor(scripted.call(u"publishVocabulary"_s, vocabulary()));
        waitFor(scripted.call(u"showOverlay"_s));
        const auto act = [&](const QVariantMap &message) {
            return answerOf(scripted.host.overlay->call(u"tamiro/game-ocr"_s, u"vocabularyAction"_s, message));
        };
        QCOMPARE(act(action({{u"bookId"_s, u"b"_s}})), QVariant());
        QCOMPARE(act(action({{u"action"_s, u"book"_s}, {u"bookId"_s, QString()}})), QVariant());
        QCOMPARE(act(action({{u"action"_s, u"book"_s}, {u"bookId"_s, u"b"_s}})), u"invalid_vocabulary_action"_s);
        QCOMPARE(act(action({{u"sequence"_s, 3}})), u"vocabulary_stale"_s);
        QCOMPARE(scripted.heard(u"wordAction"_s).size(), 2);
        QCOMPARE(scripted.heard(u"wordAction"_s).first(),
                 action({{u"bookId"_s, u"b"_s}, {u"kind"_s, u"wordAction"_s}}));

        scripted.listening.reset();
        QCOMPARE(act(action()), u"main_endpoint_unavailable"_s);
    }

    void knowsNoVocabularyBeforeOneIsPublished()
    {
        ScriptedBridge scripted;
        scripted.answer(u"showOverlay"_s);
        QCOMPARE(answerOf(scripted.host.overlay->call(u"tamiro/game-ocr"_s, u"vocabularyAction"_s, action())),
                 u"vocabulary_stale"_s);
        QStringList kinds;
        const auto listening = scripted.host.overlay->listen(
            u"tamiro/game-ocr/events"_s, [&](const QVariantMap &event) { kinds << event[u"kind"_s].toString(); });
        QTRY_VERIFY(kinds.size() >= 2);
        scripted.state();
        QCOMPARE(kinds, (QStringList{u"state"_s, u"config"_s}));
    }

    void normalisesTerms_data()
    {
        QTest::addColumn<QString>("term");
        QTest::addColumn<QString>("normal");
        QTest::newRow("spaces around") << u"\u3000ねこ \n"_s << u"ねこ"_s;
        QTest::newRow("wide Latin letters") << u"ＴＶドラマ"_s << u"TVドラマ"_s;
        QTest::newRow("narrow kana") << u"ｶﾞ"_s << u"ガ"_s;
        QTest::newRow("50 characters") << QString(50, u'猫') << QString(50, u'猫');
        QTest::newRow("51 characters") << QString(51, u'猫') << QString();
        QTest::newRow("Latin") << u"cat"_s << QString();
        QTest::newRow("only marks") << u"々ー"_s << QString();
        QTest::newRow("exclamation") << u"猫！"_s << QString();
        QTest::newRow("two words") << u"猫 犬"_s << QString();
        QTest::newRow("blank") << u" \u3000"_s << QString();
    }
    void normalisesTerms()
    {
        QFETCH(const QString, term);
        QFETCH(const QString, normal);
        ScriptedBridge scripted;
        const QVariant answer = answerOf(scripted.call(u"selectTerm"_s, {{u"term"_s, term}}));
        QCOMPARE(answer, normal.isEmpty() ? QVariant(u"invalid_term"_s) : QVariant());
        QCOMPARE(scripted.host.broughtForward, normal.isEmpty() ? 0 : 1);
        if (!normal.isEmpty())
            QCOMPARE(scripted.heard(u"term"_s).first()[u"term"_s], normal);
    }

    void greetsListenersWithWhatTheyNeed()
    {
        ScriptedBridge scripted;
        QTRY_COMPARE(scripted.events.size(), 2);
        QCOMPARE(scripted.events[0], waitFor(scripted.call(u"status"_s)).toMap());
        QVERIFY(!scripted.events[0].contains(u"region"_s));
        QCOMPARE(scripted.events[1],
                 (QVariantMap{{u"kind"_s, u"config"_s}, {u"locale"_s, u"ko"_s}, {u"theme"_s, u"system"_s}}));

        waitFor(scripted.call(u"requestPermission"_s));
        waitFor(scripted.call(u"publishVocabulary"_s, vocabulary()));
        waitFor(scripted.call(u"showOverlay"_s));
        QStringList kinds;
        const auto listening = scripted.host.overlay->listen(
            u"tamiro/game-ocr/events"_s, [&](const QVariantMap &event) { kinds << event[u"kind"_s].toString(); });
        QTRY_COMPARE(kinds, (QStringList{u"state"_s, u"config"_s, u"ocr"_s, u"vocabulary"_s}));
    }

    void givesTheFolderForAttachments()
    {
        ScriptedBridge scripted;
        const auto ask = [&] {
            return answerOf(scripted.bridge->channels()->call(u"tamiro/storage"_s, u"attachmentsDir"_s));
        };
        const QString folder = scripted.folder.filePath(u"chat_attachments"_s);
        QCOMPARE(ask(), folder);
        QCOMPARE(ask(), folder);
        QVERIFY(QDir().rmdir(folder));
        QFile file(folder);
        QVERIFY(file.open(QIODevice::WriteOnly));
        QCOMPARE(ask(), u"attachment_storage_unavailable"_s);
    }

    void showsTheOverlayAgainWithTheSameEngine()
    {
        ScriptedBridge scripted;
        scripted.host.opensWindows = false;
        QCOMPARE(answerOf(scripted.call(u"showOverlay"_s)), u"overlay_unavailable"_s);
        scripted.host.opensWindows = true;
        QCOMPARE(answerOf(scripted.call(u"showOverlay"_s)).toMap()[u"overlayVisible"_s], true);
        const auto first = scripted.host.overlay;
        scripted.host.hideOverlay();
        Q_EMIT scripted.host.overlayHidden();
        QTRY_COMPARE(scripted.events.last()[u"overlayVisible"_s], false);
        waitFor(scripted.call(u"showOverlay"_s));
        QCOMPARE(scripted.host.overlay, first);

        scripted.bridge->shutDown();
        QVERIFY(!scripted.host.overlay);
        QCOMPARE(answerOf(first->call(u"tamiro/game-ocr"_s, u"status"_s)), u"unknown_method"_s);
    }
};

int main(int argc, char **argv) { return runBridgeTest<QCoreApplication, BridgeCallsTest>(argc, argv); }
#include "bridge_calls_test.moc"
