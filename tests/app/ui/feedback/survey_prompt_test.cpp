#include "app/data/api/tamiro_api.h"
#include "app/data/local/stores.h"
#include "app/domain/clock.h"
#include "app/ui/feedback/survey_view_models.h"
#include "platform/async/wait_for.h"
#include "tests/support/prepared_client.h"

#include <QTest>

class SurveyPromptTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void aSurveyIsOfferedUntilItIsPutOff()
    {
        const auto store = std::make_shared<PreferenceStore>();
        DateTime now = *DateTime::fromText(std::string_view("2026-03-05T01:00:00Z"));
        const auto api = std::make_shared<TamiroApiClient>(
            std::make_shared<PreparedClient>(R"({"activeDays": 8, "answered": [3], "due": 7})"));
        ProviderContainer container({
            overrideWith(tamiroApiProvider, [&](Ref) { return api; }),
            overrideWith(preferenceStoreProvider, [&](Ref) { return store; }),
            overrideWith(clockProvider, [&](Ref) { return Clock([&now] { return now; }); }),
        });
        const auto shown = container.listen(surveyPromptViewModelProvider, [](const auto &, const auto &) {});
        const auto offered = [&] { return container.read(surveyPromptViewModelProvider); };
        QTRY_COMPARE(offered(), std::optional(7));

        waitFor(container.notifier(surveyPromptViewModelProvider).dismiss().task());
        QCOMPARE(offered(), std::nullopt);
        QCOMPARE(store->read<QString>(u"tamiro.survey.dismissed.7"_s), u"2026-03-05T10:00:00.000"_s);

        now = *DateTime::fromText(std::string_view("2026-03-05T13:00:00Z"));
        container.invalidate(surveyPromptViewModelProvider);
        QCOMPARE(offered(), std::optional(7));
    }
};

QTEST_GUILESS_MAIN(SurveyPromptTest)
#include "survey_prompt_test.moc"
