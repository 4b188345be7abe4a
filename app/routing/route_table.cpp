#include "app/routing/route.h"

#include "app/domain/scan/lookup_forms.h"
#include "app/domain/words/wordbook_import_args.h"
#include "app/routing/guard.h"

using Place = Route::Place;

// What came from outside may be anything.
static QVariantMap searchForNewWord(const RouteMatch &match)
{
    const QString text = match.query.queryItemValue(QStringLiteral("q"), QUrl::FullyDecoded);
    return {{QStringLiteral("searchText"), isLookupSafeTerm(text) ? text : QString()}};
}

static QVariantMap wordbookToPractise(const RouteMatch &match)
{
    const QString id = match.query.queryItemValue(QStringLiteral("wordbookId"), QUrl::FullyDecoded);
    return {{QStringLiteral("wordbookId"), id}};
}

// Gives a screen the parameter `name` of its path as the property `property`.
static auto parameter(const QString &name, const QString &property)
{
    return [=](const RouteMatch &match) { return QVariantMap{{property, match.parameters[name]}}; };
}

static int milestoneFrom(const QString &text)
{
    bool isNumber = false;
    const int milestone = text.toInt(&isNumber);
    return isNumber ? milestone : 3;
}

const std::vector<Route> &routeTable()
{
    static const std::vector<Route> routes{
        {"/splash", "Auth/SplashScreen", Place::Alone},
        {"/login", "Auth/LoginScreen", Place::Alone},
        {"/signup", "Auth/SignupScreen", Place::Alone},
        {"/verify-email", "Auth/VerifyEmailScreen", Place::Alone},
        {"/forgot-password", "Auth/ForgotPasswordScreen", Place::Alone},
        {"/consent", "Auth/ConsentScreen", Place::Alone},
        {"/settings", "Settings/SettingsScreen", Place::Tab, SettingsTab},
        {"/settings/profile", "Settings/ProfileScreen", Place::OverTabs, SettingsTab},
        {"/settings/report-history", "Settings/FeedbackHistoryScreen", Place::OverTabs, SettingsTab},
        {"/settings/extension-connect/:requestId", "Settings/ExtensionConnectScreen", Place::OverTabs, SettingsTab,
         parameter("requestId", "requestId"),
         [](const RouteMatch &match) { return isExtensionConnectLocation(match.path) ? QString() : "/settings"; }},
        {"/settings/survey/:milestone", "Settings/SurveyScreen", Place::OverTabs, SettingsTab,
         [](const RouteMatch &match) {
             return QVariantMap{{"milestone", milestoneFrom(match.parameters["milestone"])}};
         }},
        {"/settings/password", "Settings/ChangePasswordScreen", Place::OverTabs, SettingsTab},
        {"/settings/about", "Settings/AboutScreen", Place::OverTabs, SettingsTab},
        {"/settings/licenses", "Settings/LicensesScreen", Place::OverTabs, SettingsTab},
        {"/settings/licenses/:file", "Settings/LicenseScreen", Place::OverTabs, SettingsTab,
         parameter(QStringLiteral("file"), QStringLiteral("file"))},
        {"/settings/data-sources", "Settings/DataSourcesScreen", Place::OverTabs, SettingsTab},
        {"/settings/error-log", "Settings/ErrorLogScreen", Place::OverTabs, SettingsTab},
        {"/settings/danger-zone", "Settings/DangerZoneScreen", Place::OverTabs, SettingsTab},
        {"/settings/quiz", "Quiz/QuizSettingsScreen", Place::OverTabs, SettingsTab},
        {"/settings/quiz-stats", "Quiz/QuizStatsScreen", Place::OverTabs, SettingsTab},
        {"/settings/achievements", "Quiz/AchievementsScreen", Place::OverTabs, SettingsTab},
        {"/settings/quiz-history", "Quiz/QuizHistoryScreen", Place::OverTabs, SettingsTab},
        {"/settings/quiz-history/:date", "Quiz/QuizHistoryDayScreen", Place::OverTabs, SettingsTab,
         parameter(QStringLiteral("date"), QStringLiteral("date"))},
        {"/settings/quiz-history/:date/practice", "Quiz/QuizHistoryPracticeScreen", Place::OverTabs, SettingsTab,
         parameter(QStringLiteral("date"), QStringLiteral("date"))},
        {"/quiz", "Quiz/QuizScreen", Place::Tab, QuizTab},
        {"/words", "Words/WordsScreen", Place::Tab, WordsTab},
        {"/words/create", "Words/WordCreateScreen", Place::Tab, WordsTab, searchForNewWord},
        {"/words/random-practice", "Quiz/PracticeScreen", Place::Tab, WordsTab, wordbookToPractise},
        {"/words/:id", "Words/WordDetailScreen", Place::Tab, WordsTab,
         parameter(QStringLiteral("id"), QStringLiteral("wordId"))},
        {"/wordbooks", "Wordbooks/WordbooksScreen", Place::Tab, WordbooksTab},
        {"/wordbooks/create", "Wordbooks/WordbookCreateScreen", Place::Tab, WordbooksTab},
        {"/wordbooks/idioms", "Idioms/IdiomBrowseScreen", Place::Tab, WordbooksTab},
        {"/wordbooks/browse", "Wordbooks/WordbookBrowseScreen", Place::Tab, WordbooksTab},
        {"/wordbooks/browse/:id", "Wordbooks/WordbookImportScreen", Place::Tab, WordbooksTab,
         [](const RouteMatch &match) {
             const auto args = match.extra.value<WordbookImportArgs>();
             return QVariantMap{{"wordbook", QVariant::fromValue(args.wordbook)}, {"subscribed", args.subscribed}};
         },
         [](const RouteMatch &match) {
             return match.extra.canConvert<WordbookImportArgs>() ? QString() : "/wordbooks/browse";
         }},
        {"/wordbooks/:id", "Wordbooks/WordbookDetailScreen", Place::Tab, WordbooksTab,
         parameter(QStringLiteral("id"), QStringLiteral("wordbookId"))},
        {"/wordbooks/:id/add-words", "Wordbooks/WordbookAddWordsScreen", Place::Tab, WordbooksTab,
         parameter(QStringLiteral("id"), QStringLiteral("wordbookId"))},
    };
    return routes;
}
