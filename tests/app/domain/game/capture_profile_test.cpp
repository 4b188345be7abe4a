#include "app/domain/game/capture_profile.h"

#include <QTest>

#include <limits>

class CaptureProfileTest : public QObject
{
    Q_OBJECT

    static CaptureRegion regionFrom(const char *changed)
    {
        Json json{{"id", "r"}, {"x", 0}, {"y", 0.5}, {"width", 1}, {"height", 0.5}, {"label", "Dialogue"}};
        json.update(parseJson(changed));
        return CaptureRegion::fromJson(json);
    }

private Q_SLOTS:
    void regionMustLieWithinThePicture_data()
    {
        QTest::addColumn<CaptureRegion>("region");
        QTest::addColumn<bool>("valid");
        constexpr double nan = std::numeric_limits<double>::quiet_NaN(), inf = std::numeric_limits<double>::infinity();
        const auto row = [](const char *name, double left, double top, double right, double bottom, bool valid) {
            QTest::newRow(name) << CaptureRegion{.left = left, .top = top, .right = right, .bottom = bottom} << valid;
        };
        row("whole", 0, 0, 1, 1, true);
        row("no width", 0.5, 0, 0.5, 1, false);
        row("no height", 0, 1, 1, 1, false);
        row("left of it", -0.1, 0, 1, 1, false);
        row("just below it", 0, 0, 1, 1.0000001, false);
        row("no number", 0, nan, 1, 1, false);
        row("endless", 0, 0, inf, 1, false);
    }
    void regionMustLieWithinThePicture()
    {
        QFETCH(CaptureRegion, region);
        QTEST(region.valid(), "valid");
    }

    void regionsAreReadAsTheyWereWritten()
    {
        for (int left = 0; left < 100; ++left) {
            const CaptureRegion region{.id = u"r"_s,
                                       .left = left / 100.0,
                                       .right = 1,
                                       .bottom = (left + 1) / 100.0,
                                       .aiMode = GameRegionAiMode::aiFirst,
                                       .aiProvider = u"claude"_s};
            const auto read = CaptureRegion::fromJson(parseJson(jsonText(toJson(region))));
            QVERIFY(read.valid());
            QVERIFY(read.hasSameRectangle(region));
            QCOMPARE(read.aiMode, region.aiMode);
            QCOMPARE(read.aiProvider, region.aiProvider);
        }
    }

    void missingModeIsTheLocalOne()
    {
        QCOMPARE(regionFrom("{}"), (CaptureRegion{.id = u"r"_s, .label = u"Dialogue"_s, .top = 0.5}));
        QCOMPARE(regionFrom(R"({"aiMode":null})").aiMode, GameRegionAiMode::localOnly);
        QCOMPARE(regionFrom(R"({"aiMode":"assistNew"})").aiMode, GameRegionAiMode::assistNew);
        for (const char *wrong : {R"({"aiMode":"AiFirst"})", R"({"aiMode":1})", R"({"x":"0"})", R"({"label":null})"})
            QVERIFY_THROWS_EXCEPTION(JsonError, regionFrom(wrong));
    }

    void targetsNeedAllButTheirIdentifier()
    {
        const QVariantMap map{
            {u"kind"_s, u"window"_s}, {u"appId"_s, u"a"_s}, {u"title"_s, u""_s}, {u"label"_s, u"b"_s}};
        QCOMPARE(GameProfileTarget::fromMap(map).id, QString());
        for (const QString &key : map.keys()) {
            QVariantMap less = map;
            less.remove(key);
            QVERIFY_THROWS_EXCEPTION(JsonError, GameProfileTarget::fromMap(less));
        }
    }
};

QTEST_APPLESS_MAIN(CaptureProfileTest)
#include "capture_profile_test.moc"
