#include "app/domain/chat/reply_sources.h"

#include <QTest>

class ReplySourcesTest : public QObject
{
    Q_OBJECT

    static WordExampleResponse example(const QString &id, const QString &sentence = QString())
    {
        return {.id = id, .sentenceJa = sentence};
    }

private Q_SLOTS:
    void acceptsPublicPagesOnly_data()
    {
        QTest::addColumn<QString>("url");
        QTest::addColumn<QString>("kept");
        const auto row = [](const char *url, const char *kept = "") {
            QTest::newRow(url) << QString::fromUtf8(url) << QString::fromUtf8(kept);
        };
        row("https://www.nhk.or.jp/news?id=1#top", "https://www.nhk.or.jp/news?id=1#top");
        row("https://example.com:443/a", "https://example.com/a");
        row("https://example.com:8443/");
        row("http://example.com/");
        row("https://somebody@example.com/");
        row("https://127.0.0.1/");
        row("https://[::1]/");
        row("https://localhost/");
        row("javascript:alert(1)");
        row("/relative");
    }
    void acceptsPublicPagesOnly()
    {
        QFETCH(QString, url);
        QFETCH(QString, kept);
        const QList<WebSource> sources = WebSource::parse(Json::array({{{"url", url.toStdString()}}}));
        QCOMPARE(sources.isEmpty() ? QString() : sources[0].url.toString(), kept);
    }

    void readsTitlesAndPositions()
    {
        const Json citations = Json::array({
            7,
            {{"url", 7}},
            {{"title", "no address"}},
            {{"url", "https://a.jp/"}, {"title", " \aNews\u202e "}, {"end", 12}},
            {{"url", "https://a.jp/"}, {"title", "again"}},
            {{"url", "https://b.jp/"}, {"title", "\a\u2066"}, {"end", -1}},
            {{"url", "https://c.jp/"}, {"title", 5}, {"end", 3.0}},
            {{"url", "https://d.jp/"}, {"end", 99'999'999'999}},
        });
        Json found;
        for (const WebSource &source : WebSource::parse(citations))
            found.push_back(source.shifted(100).toJson());
        const Json expected = Json::array({
            {{"url", "https://a.jp/"}, {"title", "News"}, {"end", 112}},
            {{"url", "https://b.jp/"}, {"title", "b.jp"}},
            {{"url", "https://c.jp/"}, {"title", "c.jp"}},
            {{"url", "https://d.jp/"}, {"title", "d.jp"}},
        });
        QCOMPARE(jsonText(found), jsonText(expected));
        QVERIFY(WebSource::parse("no list").isEmpty());
    }

    void keepsTheFirstTwelve()
    {
        Json items;
        for (int i = 0; i < 13; ++i)
            items.push_back({{"url", "https://example.com/" + std::to_string(i)}});
        const QList<WebSource> sources = WebSource::parse(items);
        QCOMPARE(sources.size(), 12);
        QCOMPARE(sources.last().url.path(), u"/11"_s);
    }

    void mergesEvidence()
    {
        const DictionaryEvidence saved{.dictionaryEntryId = u"e"_s,
                                       .term = u"犬"_s,
                                       .fromSavedWord = true,
                                       .examples = {example(u"1"_s, u"old"_s)}};
        const DictionaryEvidence looked{.dictionaryEntryId = u"e"_s,
                                        .term = u"狗"_s,
                                        .meaning = u"dog"_s,
                                        .examples = {example(u"2"_s), example(u"1"_s, u"new"_s), example(u"3"_s)}};
        DictionaryEvidence expected = saved;
        expected.meaning = u"dog"_s;
        expected.examples = {example(u"1"_s, u"new"_s), example(u"2"_s)};
        QCOMPARE(saved.merge(looked), expected);
        QCOMPARE(looked.merge(saved).term, u"犬"_s);
        QCOMPARE(looked.merge(saved).meaning, u"dog"_s);
    }

    void searchesOnlyForPublicTopics_data()
    {
        QTest::addColumn<Json>("value");
        QTest::addColumn<bool>("accepted");
        QTest::newRow("160 characters") << Json(u"🍣"_s.repeated(160).toStdString()) << true;
        QTest::newRow("161 characters") << Json(std::string(161, 'a')) << false;
        QTest::newRow("an address") << Json("who is kim@example.com") << false;
        QTest::newRow("a link") << Json("https://example.com") << false;
        QTest::newRow("two lines") << Json("a\nb") << false;
        QTest::newRow("blank") << Json("  ") << false;
        QTest::newRow("a number") << Json(5) << false;
    }
    void searchesOnlyForPublicTopics()
    {
        QFETCH(Json, value);
        QTEST(publicWebSearchQuery(value).has_value(), "accepted");
    }
};

QTEST_GUILESS_MAIN(ReplySourcesTest)
#include "reply_sources_test.moc"
