#include "app/data/chat/prefs_chat_session_store.h"

#include "app/data/chat/sealed_text.h"
#include "tests/support/chat_stores.h"

#include <QTemporaryDir>
#include <QTest>

using namespace Qt::StringLiterals;

static const QByteArray key(32, 'k');
static const auto general = u"general"_s;

class PrefsChatSessionStoreTest : public QObject
{
    Q_OBJECT
    std::shared_ptr<PreferenceStore> preferences;
    std::shared_ptr<PrefsChatSessionStore> with(std::optional<QByteArray> dataKey = key) const
    {
        return std::make_shared<PrefsChatSessionStore>(preferences, std::move(dataKey));
    }

private Q_SLOTS:
    void init() { preferences = std::make_shared<PreferenceStore>(); }

    void sealedTextsOpenOnlyWithTheirKey()
    {
        QCOMPARE(sealText({}, key).size(), 40);
        const QString text = u"くじら 🐋"_s, sealed = sealText(text, key);
        QCOMPARE(openText(sealed, key), text);
        QVERIFY(sealText(text, key) != sealed);
        QVERIFY_THROWS_EXCEPTION(ChatCryptoAuthError, openText(sealed, QByteArray(32, 'x')));
        QVERIFY_THROWS_EXCEPTION(std::invalid_argument, openText(sealed, "short"));
        const QByteArray bytes = QByteArray::fromBase64(sealed.toLatin1());
        for (const qsizetype at : {qsizetype(5), qsizetype(14), bytes.size() - 1}) {
            QByteArray changed = bytes;
            changed[at] = char(changed[at] ^ 1);
            QVERIFY_THROWS_EXCEPTION(ChatCryptoAuthError, openText(QString::fromLatin1(changed.toBase64()), key));
        }
        const QString other = QString::fromLatin1(QByteArray(bytes).replace(0, 1, "\2").toBase64());
        for (const QString &unsealed :
             {other, u"no base64!"_s, u"!"_s + sealed, QString::fromLatin1(bytes.first(28).toBase64())})
            QVERIFY_THROWS_EXCEPTION(ChatCryptoFormatError, openText(unsealed, key));
    }

    void keepsTheLastOfEverything()
    {
        const auto store = with();
        waitFor(store->ensureSession(general, ChatScopeKind::general, u"일반"_s));
        ChatRows rows;
        for (int i = 0; i < 75; ++i)
            rows << question(QString::number(i), i);
        waitFor(store->save(general, rows));
        QCOMPARE(waitFor(with()->load(general)).first()->id, u"15"_s);
        QCOMPARE(waitFor(with()->sessionIndex()).first().messageCount, 60);
        const QString before = *preferences->read<QString>(u"chat_session_v2:general"_s);
        waitFor(store->save(general, rows));
        QCOMPARE(*preferences->read<QString>(u"chat_session_v2:general"_s), before); // sealed once
        QVERIFY(!before.contains(u"問い"_s));

        for (int i = 0; i < 31; ++i) {
            waitFor(store->ensureSession(u"w%1"_s.arg(i), ChatScopeKind::word, u"w"_s, u"1"_s));
            waitFor(store->save(u"w%1"_s.arg(i), {question(u"q"_s, 1)}));
        }
        QCOMPARE(waitFor(store->sessionIndex()).size(), 30);
        QVERIFY(waitFor(store->hasSession(general)));
        QCOMPARE(preferences->keys().size(), 31); // the messages of each, and the index
    }

    void withoutItsKeyItSeemsEmptyAndCanBeCleared()
    {
        waitFor(with()->ensureSession(general, ChatScopeKind::general, u"일반"_s));
        waitFor(with()->save(general, {question(u"q"_s, 1)}));
        for (const auto &other : {with(std::nullopt), with(QByteArray(32, 'x'))}) {
            QVERIFY(other->hasStoredSessions());
            QCOMPARE(waitFor(other->sessionIndex()).size(), 0);
            QCOMPARE(waitFor(other->load(general)).size(), 0);
        }
        waitFor(with(std::nullopt)->clear());
        QVERIFY(!with()->hasStoredSessions());
        QCOMPARE(preferences->keys(), QStringList());
    }

    // One that cannot be read keeps the others from nothing.
    void isTakenOverOnce()
    {
        const QTemporaryDir folder;
        const ChatStores stores(folder.path());
        preferences = stores.preferences;
        const auto store = stores.of(u"anna"_s);
        waitFor(store->ensureSession(u"empty"_s, ChatScopeKind::general, u"e"_s));
        waitFor(store->saveAttachments(general, {{u"kept"_s, "1"}}));

        const auto old = with();
        const QString unusable(200, u'k');
        ChatMessage asked = *question(u"q"_s, 1);
        asked.content << ImageBlock{u"kept"_s, u"image/png"_s};
        for (const QString &session : {general, unusable}) {
            waitFor(old->ensureSession(session, ChatScopeKind::general, session));
            waitFor(old->save(session, {chatRow(asked), answer(u"a"_s, 2)}));
        }
        waitFor(store->importLegacy(old, u"ja"_s));
        QCOMPARE(waitFor(store->sessionIndex()).size(), 1);
        QCOMPARE(idsOf(waitFor(store->load(general))), QStringList({u"q"_s, u"a"_s}));
        QCOMPARE(waitFor(store->resolveLanguage(general, u"ko"_s)), u"ja"_s);
        QCOMPARE(waitFor(stores.files->read(u"anna"_s, general, u"kept"_s)), "1");

        waitFor(store->clear());
        waitFor(store->importLegacy(old, u"ja"_s));
        QCOMPARE(waitFor(store->sessionIndex()).size(), 0);
    }
};
QTEST_GUILESS_MAIN(PrefsChatSessionStoreTest)
#include "prefs_chat_session_store_test.moc"
