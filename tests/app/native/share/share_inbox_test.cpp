#include "app/native/share/share_inbox.h"
#include "platform/async/wait_for.h"
#include "platform/channels/channels_provider.h"

#include <QTemporaryDir>
#include <QTest>

namespace {

// Hands out one thing that was shared.
class SharingProgram : public Channels
{
public:
    explicit SharingProgram(QVariantMap item) : m_item(std::move(item)) {}
    Task<QVariant> call(const QString &, const QString &, const QVariantMap &) override
    {
        return Task<QVariant>::ready(m_item);
    }
    std::shared_ptr<void> listen(const QString &, Listener) override { return nullptr; }

private:
    const QVariantMap m_item;
};

std::optional<SharedPayload> taken(const QVariantMap &item)
{
    ProviderContainer container(
        {overrideWith(channelsProvider, [item](Ref) { return std::make_shared<SharingProgram>(item); })});
    return waitFor(container.read(shareInboxProvider)());
}

} // namespace

class ShareInboxTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void takesTexts()
    {
        QVERIFY(taken({{u"text"_s, u"勉強"_s}, {u"mode"_s, u"word"_s}}) ==
                SharedPayload(SharedTextItem{u"勉強"_s, ShareMode::word}));
        QVERIFY(taken({{u"text"_s, u"勉強"_s}, {u"mode"_s, u"photo"_s}}) == SharedPayload(SharedTextItem{u"勉強"_s}));
        QVERIFY(!taken({}));
        QVERIFY(!taken({{u"text"_s, 5}}));
    }

    void takesPicturesAway()
    {
        const QTemporaryDir folder;
        const QString path = folder.filePath(u"shared.png"_s);
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write("picture");
        file.close();
        QVERIFY(taken({{u"imagePath"_s, path}}) == SharedPayload(SharedImageItem{"picture"}));
        QVERIFY(!QFile::exists(path));
        QVERIFY(!taken({{u"imagePath"_s, path}}));
    }

    void isEmptyWithoutSuchAProgram()
    {
        ProviderContainer container;
        QVERIFY(!waitFor(container.read(shareInboxProvider)()));
    }

    void leadsToWhereATextBelongs_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<std::optional<ShareMode>>("mode");
        QTest::addColumn<QString>("location");
        QTest::addColumn<QString>("extra");
        const auto row = [](const char *name, const QString &text, std::optional<ShareMode> mode,
                            const QString &location,
                            const QString &extra) { QTest::newRow(name) << text << mode << location << extra; };
        row("word", u"勉強"_s, {}, u"/words/create?q=%E5%8B%89%E5%BC%B7"_s, {});
        row("word with a plus", u"あ+い"_s, ShareMode::word, u"/words/create?q=%E3%81%82%2B%E3%81%84"_s, {});
        row("sentence said to be a word", u"勉強する。"_s, ShareMode::word, u"/words/scan-text"_s, u"勉強する。"_s);
        row("word said to be a text", u"勉強"_s, ShareMode::text, u"/words/scan-text"_s, u"勉強"_s);
        row("full-width Latin", u"ＡＢＣ"_s, {}, u"/words/scan-text"_s, u"ABC"_s);
    }
    void leadsToWhereATextBelongs()
    {
        QFETCH(QString, text);
        QFETCH(std::optional<ShareMode>, mode);
        QFETCH(QString, location);
        QFETCH(QString, extra);
        const auto destination = shareTextDestination(text, mode);
        QCOMPARE(destination.location, location);
        QCOMPARE(destination.extra, extra);
    }
};

QTEST_GUILESS_MAIN(ShareInboxTest)
#include "share_inbox_test.moc"
