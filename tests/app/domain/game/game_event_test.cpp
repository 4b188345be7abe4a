#include "app/domain/game/game_event.h"

#include <QCborMap>
#include <QTest>

#include <limits>

static QVariantMap with(QVariantMap map, const QVariantMap &changes)
{
    map.insert(changes);
    return map;
}

static QVariantMap without(QVariantMap map, const QString &key)
{
    map.remove(key);
    return map;
}

static GameVocabularySnapshot snapshot()
{
    return {.sequence = 3,
            .revision = 4,
            .phase = GameVocabularyPhase::ready,
            .code = u"found"_s,
            .sourceText = u"猫"_s,
            .translationStatus = GameTranslationStatus::ready,
            .translation = u"고양이"_s,
            .rows = {{u"1"_s, u"猫"_s, u"ねこ"_s, u"cat"_s, GameWordState::saved},
                     {u"2"_s, u"猫"_s, u"ねこま"_s, u"cat"_s, GameWordState::ready, true, true}},
            .books = {{u"b"_s, u"Games"_s}},
            .bookId = u"b"_s,
            .bookStatus = GameBookStatus::ready,
            .total = 1};
}

struct Understood
{
    std::optional<GameOcrEvent> event;
};

class GameEventTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void understands_data()
    {
        QTest::addColumn<QVariantMap>("message");
        QTest::addColumn<Understood>("understood");
        const auto row = [](const char *name, const QVariantMap &message, std::optional<GameOcrEvent> event) {
            QTest::newRow(name) << message << Understood{std::move(event)};
        };
        const QVariantMap state{{u"kind"_s, u"state"_s}, {u"running"_s, true}, {u"generation"_s, 3}};
        const GameOcrStateEvent running{.running = true, .generation = 3};
        const auto region = [](const QVariant &x, double width) {
            return QVariantMap{
                {u"region"_s, QVariantMap{{u"x"_s, x}, {u"y"_s, 2}, {u"width"_s, width}, {u"height"_s, 9}}}};
        };
        GameOcrStateEvent chosen = running;
        chosen.region = {-1, 2, 5, 9};
        row("state", state, running);
        row("state without kind", without(state, u"kind"_s), running);
        row("with a region", with(state, region(-1, 5)), chosen);
        row("with an empty region", with(state, region(-1, 0)), running);
        row("with a region nowhere", with(state, region(std::numeric_limits<double>::infinity(), 5)), running);
        row("with a text for a switch", with(state, {{u"overlayVisible"_s, u"true"_s}}), running);
        row("negative generation", with(state, {{u"generation"_s, -1}}), {});
        row("unknown source", with(state, {{u"source"_s, u"window"_s}}), {});

        const QVariantMap result{{u"kind"_s, u"ocr"_s},
                                 {u"status"_s, u"ok"_s},
                                 {u"text"_s, QString(10'000, u'a')},
                                 {u"code"_s, u"recognized"_s},
                                 {u"sequence"_s, 7}};
        row("result", result, GameOcrResultEvent{u"ok"_s, QString(10'000, u'a'), u"recognized"_s, 7});
        row("unknown status", with(result, {{u"status"_s, u"timeout"_s}}), {});
        row("long text", with(result, {{u"text"_s, QString(10'001, u'a')}}), {});
        row("half a sequence", with(result, {{u"sequence"_s, 1.5}}), {});

        const auto term = [](int length) {
            return QVariantMap{{u"kind"_s, u"term"_s}, {u"term"_s, QString(length, u'a')}};
        };
        row("term", term(100), GameOcrTermEvent{QString(100, u'a')});
        row("long term", term(101), {});
        const QVariantMap settings{{u"kind"_s, u"config"_s}, {u"locale"_s, u"en"_s}, {u"theme"_s, u"system"_s}};
        row("settings", settings, GameOcrConfigEvent{u"en"_s, u"system"_s});
        row("unknown language", with(settings, {{u"locale"_s, u"ja"_s}}), {});
        const QVariantMap command{{u"kind"_s, u"profileCommand"_s}, {u"action"_s, u"once"_s}};
        row("command", command, GameOcrProfileCommandEvent{GameProfileAction::once});
        row("unknown command", with(command, {{u"action"_s, u"pause"_s}}), {});

        const QVariantMap action =
            with(GameWordAction{3, 4, GameWordActionKind::add, QString(100, u'i'), u"b"_s}.toMap(),
                 {{u"kind"_s, u"wordAction"_s}});
        row("action", action, GameWordActionEvent{{3, 4, GameWordActionKind::add, QString(100, u'i'), u"b"_s}});
        row("action without kind", without(action, u"kind"_s), {});
        row("long id", with(action, {{u"id"_s, QString(101, u'i')}}), {});
        row("wordbook for another action", with(action, {{u"action"_s, u"book"_s}}), {});
        row("no wordbook for another action", with(action, {{u"action"_s, u"retry"_s}, {u"bookId"_s, QString()}}),
            GameWordActionEvent{{3, 4, GameWordActionKind::retry, QString(100, u'i')}});
        row("unknown", {{u"kind"_s, u"weather"_s}}, {});
    }
    void understands()
    {
        QFETCH(const QVariantMap, message);
        QFETCH(const Understood, understood);
        QVERIFY(parseGameOcrEvent(message) == understood.event);
    }

    void refusesBrokenSnapshots_data()
    {
        QTest::addColumn<QVariantMap>("changes");
        const QVariantMap row = snapshot().toMap()[u"rows"_s].toList().first().toMap();
        const auto rows = [](const QVariantList &list) { return QVariantMap{{u"rows"_s, list}}; };
        const auto changed = [&](const QString &key, const QString &value) { return with(row, {{key, value}}); };
        QVariantList tooMany;
        for (int i = 0; i < 201; ++i)
            tooMany << changed(u"id"_s, QString::number(i));
        QTest::newRow("unknown key") << QVariantMap{{u"debug"_s, 1}};
        QTest::newRow("idle translation") << QVariantMap{{u"translationStatus"_s, u"idle"_s}};
        QTest::newRow("empty translation") << QVariantMap{{u"translation"_s, QString()}};
        QTest::newRow("translation too early") << QVariantMap{{u"translationStatus"_s, u"loading"_s}};
        QTest::newRow("last page") << QVariantMap{{u"page"_s, 1}};
        QTest::newRow("unknown wordbook") << QVariantMap{{u"bookId"_s, u"c"_s}};
        QTest::newRow("same row twice") << rows({row, row});
        QTest::newRow("too many rows") << rows(tooMany);
        QTest::newRow("row without a term") << rows({changed(u"term"_s, {})});
        QTest::newRow("long meaning") << rows({changed(u"meaning"_s, QString(1001, u'a'))});
    }
    void refusesBrokenSnapshots()
    {
        QFETCH(const QVariantMap, changes);
        QCOMPARE(GameVocabularySnapshot::parse(snapshot().toMap()), snapshot());
        QVERIFY(!GameVocabularySnapshot::parse(with(snapshot().toMap(), changes)));
    }

    // Korean and Japanese take three bytes a letter.
    void sendsEvenTheLargestSnapshot()
    {
        GameVocabularySnapshot largest = snapshot();
        largest.sourceText = largest.translation = QString(5000, u'猫');
        largest.rows.clear();
        largest.books.clear();
        for (int i = 0; i < 200; ++i) {
            const QString id = QString::number(i).leftJustified(100, u'i');
            largest.rows.append({id, QString(100, u'猫'), QString(200, u'ね'), QString(700, u'고')});
            largest.books.append({id, QString(200, u'책')});
        }
        largest.bookId = largest.books.last().id;
        const auto sent = GameVocabularySnapshot::parse(largest.toMap());
        QVERIFY(sent);
        QCOMPARE(sent->rows.size(), 200);
        QCOMPARE(sent->rows.last().reading, largest.rows.last().reading);
        QVERIFY(!sent->rows.last().meaning.isEmpty());
    }

    void cutsNoCharacterInTwo()
    {
        QCOMPARE(boundedText(QString(99, u'a') + u"𠮷"_s, 100), QString(99, u'a'));
        QCOMPARE(boundedText(QString(98, u'a') + u"𠮷"_s, 100).size(), 100);
    }
};

QTEST_GUILESS_MAIN(GameEventTest)
#include "game_event_test.moc"
