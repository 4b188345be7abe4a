#include "l10n/l10n.h"
#include "l10n/texts.h"

#include <QQmlComponent>
#include <QTest>

class TextsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void cleanup() { LocaleSettings::instance().setLocale(AppLocale::ko); }

    void languageTags_data()
    {
        QTest::addColumn<QString>("tag");
        QTest::addColumn<AppLocale>("locale");
        for (const char *tag : {"en", "en-US", "en_GB", "en-Latn-GB", "en_001", "en-[any]"})
            QTest::newRow(tag) << QString::fromLatin1(tag) << AppLocale::en;
        for (const char *tag : {"ko", "ko-KR", "", "ja", "fr", "EN", "en_us", "english", "en-", "en\n", " en"})
            QTest::newRow(tag) << QString::fromLatin1(tag) << AppLocale::ko;
    }
    void languageTags()
    {
        QFETCH(QString, tag);
        QFETCH(AppLocale, locale);
        QCOMPARE(AppLocaleUtils::parse(tag), locale);
    }

    void valuesAreInsertedAsTheyStand()
    {
        QCOMPARE(textOf("common.removeTag", {{"tag", QStringLiteral("{tag}")}}), QStringLiteral("{tag} 태그 삭제"));
        QCOMPARE(textOf("settings.listenGapUnit", {{"seconds", 1.0}}), QStringLiteral("1.0초"));
        QCOMPARE(textOf("settings.listenGapUnit", {{"seconds", 0.5}}), QStringLiteral("0.5초"));
        QCOMPARE(textIn(AppLocale::en, "onboarding.starterNote", {{"count", 1800}}).count(QStringLiteral("1800 words")),
                 1);
    }

    void oneHasAFormOfItsOwn()
    {
        const auto shownFor = [](const auto &count) {
            return textIn(AppLocale::en, "wordbooks.ownerImportCount",
                          {{"nickname", QStringLiteral("1")}, {"count", count}});
        };
        QCOMPARE(shownFor(1), QStringLiteral("By 1 · imported 1 time"));
        QCOMPARE(shownFor(0), QStringLiteral("By 1 · imported 0 times"));
        QCOMPARE(shownFor(QStringLiteral("1")), QStringLiteral("By 1 · imported 1 time"));
        QCOMPARE(shownFor(QStringLiteral("1,001")), QStringLiteral("By 1 · imported 1,001 times"));
    }

    void aValueWithinALineBringsNoLineBreaks()
    {
        QCOMPARE(textOf("common.removeTag", {{"tag", QStringLiteral("\nein \r\n Tag\u2028mehr\n\n")}}),
                 QStringLiteral("ein Tag mehr 태그 삭제"));
        const QString lines = QStringLiteral("one\ntwo");
        QVERIFY(textOf("gameOcr.profileContextPrompt", {{"text", lines}, {"context", lines}}).endsWith(u'\n' + lines));
    }

    void bindingsFollowTheLanguage()
    {
        QQmlEngine engine;
        engine.addImportPath(QStringLiteral("qrc:/qml"));
        QQmlComponent component(&engine);
        component.setData(R"(
            import QtQml
            import Tamiro.L10n
            QtObject {
                property var key
                property string plain: L10n.t("common.cancel")
                property string filled: L10n.t("kanji.strokes", {n: 1})
                property string ofKey: L10n.t(key)
                property string language: L10n.language
            })",
                          {});
        const std::unique_ptr<QObject> object(component.createWithInitialProperties(
            {{QStringLiteral("key"), QVariant::fromValue<TextKey>("common.save")}}));
        QVERIFY2(object, qPrintable(component.errorString()));
        const auto shown = [&] {
            return QStringList{object->property("plain").toString(), object->property("filled").toString(),
                               object->property("ofKey").toString(), object->property("language").toString()};
        };
        QCOMPARE(shown(), QStringList({QStringLiteral("취소"), QStringLiteral("1획"), QStringLiteral("저장"),
                                       QStringLiteral("ko")}));
        engine.collectGarbage(); // the function that `t` holds must survive it
        LocaleSettings::instance().setLocaleRaw(QStringLiteral("en"));
        QCOMPARE(shown(), QStringList({QStringLiteral("Cancel"), QStringLiteral("1 stroke"), QStringLiteral("Save"),
                                       QStringLiteral("en")}));
    }

    void anEngineCanSpeakALanguageOfItsOwn()
    {
        LocaleSettings overlay;
        QQmlEngine engine;
        engine.addImportPath(QStringLiteral("qrc:/qml"));
        useLocaleSettings(engine, overlay);
        QQmlComponent component(&engine);
        component.setData("import QtQml; import Tamiro.L10n; QtObject { property string text: L10n.t('nav.words') }",
                          {});
        const std::unique_ptr<QObject> object(component.create());
        QVERIFY2(object, qPrintable(component.errorString()));
        LocaleSettings::instance().setLocale(AppLocale::en);
        QCOMPARE(object->property("text").toString(), QStringLiteral("단어"));
        overlay.setLocale(AppLocale::en);
        QCOMPARE(object->property("text").toString(), QStringLiteral("Words"));
    }

    void onlyWholeKeysAreFound()
    {
        QVERIFY(TextKey::find(u"settings").isEmpty());
        QVERIFY(TextKey::find(u"Common.cancel").isEmpty());
        QVERIFY(!TextKey::find(u"common.cancel").isEmpty());
    }
};
QTEST_GUILESS_MAIN(TextsTest)
#include "texts_test.moc"
