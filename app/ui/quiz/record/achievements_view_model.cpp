#include "app/ui/quiz/record/achievements_view_model.h"

#include "app/data/repositories/study_repository.h"
#include "app/data/repositories/word_repository.h"
#include "app/domain/quiz/study_day.h"
#include "platform/async/ended.h"

std::span<const AchievementDef> achievementDefs()
{
    using enum AchievementCategory;
    static constexpr AchievementDef defs[]{
        {"first_quiz", special, "achievements.firstQuiz", "achievements.firstQuizDesc"},
        {"words_50", milestone, "achievements.words50", "achievements.words50Desc", 50},
        {"words_100", milestone, "achievements.words100", "achievements.words100Desc", 100},
        {"words_250", milestone, "achievements.words250", "achievements.words250Desc", 250},
        {"words_500", milestone, "achievements.words500", "achievements.words500Desc", 500},
        {"words_1000", milestone, "achievements.words1000", "achievements.words1000Desc", 1000},
        {"words_2000", milestone, "achievements.words2000", "achievements.words2000Desc", 2000},
        {"words_5000", milestone, "achievements.words5000", "achievements.words5000Desc", 5000},
        {"streak_3", streak, "achievements.streak3", "achievements.streak3Desc", 3},
        {"streak_7", streak, "achievements.streak7", "achievements.streak7Desc", 7},
        {"streak_14", streak, "achievements.streak14", "achievements.streak14Desc", 14},
        {"streak_30", streak, "achievements.streak30", "achievements.streak30Desc", 30},
        {"streak_60", streak, "achievements.streak60", "achievements.streak60Desc", 60},
        {"streak_100", streak, "achievements.streak100", "achievements.streak100Desc", 100},
        {"streak_365", streak, "achievements.streak365", "achievements.streak365Desc", 365},
        {"reviews_500", volume, "achievements.reviews500", "achievements.reviews500Desc", 500},
        {"reviews_1000", volume, "achievements.reviews1000", "achievements.reviews1000Desc", 1000},
        {"reviews_5000", volume, "achievements.reviews5000", "achievements.reviews5000Desc", 5000},
        {"perfect_session", accuracy, "achievements.perfectSession", "achievements.perfectSessionDesc"},
        {"accuracy_week_80", accuracy, "achievements.accuracyWeek80", "achievements.accuracyWeek80Desc"},
        {"daily_goal_streak_7", streak, "achievements.dailyGoalStreak7", "achievements.dailyGoalStreak7Desc", 7},
        {"daily_goal_streak_30", streak, "achievements.dailyGoalStreak30", "achievements.dailyGoalStreak30Desc", 30},
    };
    return defs;
}

struct CategoryLook
{
    AchievementCategory category;
    TextKey title;
    const char *icon;
};
static constexpr CategoryLook categoryLooks[]{
    {AchievementCategory::special, "achievements.categorySpecial", "star"},
    {AchievementCategory::milestone, "achievements.categoryMilestone", "flag"},
    {AchievementCategory::streak, "achievements.categoryStreak", "flame"},
    {AchievementCategory::volume, "achievements.categoryVolume", "cards"},
    {AchievementCategory::accuracy, "achievements.categoryAccuracy", "target"},
};

std::optional<int> AchievementsState::progressOf(const AchievementDef &def) const
{
    const QByteArrayView id(def.id);
    if (id.startsWith("words_"))
        return masteredTotal;
    if (id.startsWith("streak_"))
        return streak;
    if (id.startsWith("reviews_"))
        return totalReviewed;
    return {};
}

QVariantMap AchievementsState::row(const AchievementDef &def) const
{
    const QString id = QString::fromLatin1(def.id);
    QString unlockedOn;
    for (const AchievementResponse &achievement : unlocked) {
        if (achievement.type == id) // the last one counts
            unlockedOn = studyDayOf(achievement.unlockedAt, dayStart);
    }
    const std::optional<int> current = progressOf(def);
    const char *icon = id.startsWith(QLatin1String("daily_goal_streak_"))
                           ? "trophy"
                           : std::ranges::find(categoryLooks, def.category, &CategoryLook::category)->icon;
    return {{u"id"_s, id},
            {u"icon"_s, QString::fromLatin1(icon)},
            {u"title"_s, QVariant::fromValue(def.title)},
            {u"description"_s, QVariant::fromValue(def.description)},
            {u"unlockedOn"_s, unlockedOn},
            {u"current"_s, std::min(current.value_or(0), def.target)},
            {u"target"_s, current ? def.target : 0}};
}

QVariantList AchievementsState::categories() const
{
    QVariantList categories;
    for (const CategoryLook &look : categoryLooks) {
        QVariantList rows;
        for (const AchievementDef &def : achievementDefs()) {
            if (def.category == look.category)
                rows << row(def);
        }
        categories << QVariantMap{{u"title"_s, QVariant::fromValue(look.title)}, {u"rows"_s, rows}};
    }
    return categories;
}

Task<AchievementsState> AchievementsViewModel::build()
{
    ref.watch(studyRecordProvider);
    ref.watch(wordChangesProvider);
    const auto study = ref.watch(studyRepositoryProvider);
    const auto words = ref.watch(wordRepositoryProvider);
    const auto unlocked = study->achievements();
    const auto mastered = words->list(WordScope::mastered, WordSort::newest, {.limit = 1});
    const auto streak = study->streakDays();
    const auto reviewed = study->totalReviewed();
    const auto settings = study->getSettings();
    co_await ended(unlocked, mastered, streak, reviewed, settings);
    co_return AchievementsState{.unlocked = unlocked.result(),
                                .masteredTotal = mastered.result().totalCount,
                                .streak = streak.result(),
                                .totalReviewed = reviewed.result(),
                                .dayStart = startOfStudyDay(settings.result())};
}

constinit const NotifierProvider<AchievementsViewModel> achievementsViewModelProvider{Life::Watched};
