#include "backend/study/day_report.h"
#include "backend/study/day_counts.h"
#include "backend/study/ratings.h"
#include "backend/study/study_day.h"
#include "backend/words/words.h"

#include <QUuid>

std::string quizSessionId(const std::string &userId, const std::string &day)
{
    const QUuid user = QUuid::fromString(QLatin1String(userId.c_str()));
    return QUuid::createUuidV5(user, QByteArray::fromStdString(day)).toString(QUuid::WithoutBraces).toStdString();
}

Json ratedWord(Call &call, const std::string &wordId)
{
    if (auto word = findRatedWord(call, wordId))
        return *word;
    return call.db
        .first("select word from ratings where user_id = ? and word_id = ? order by place desc limit 1", call.userId,
               wordId)
        ->parsed("word");
}

Json dayReport(Call &call, const std::string &day)
{
    checkedDay(day, "date");
    Json cards = Json::array();
    for (const Row &row :
         call.db.rows("select word_id, quality, card_type, json_extract(review, '$.snapshot') as snapshot "
                      "from ratings where user_id = ? and study_day = ? order by rated_at, place",
                      call.userId, day))
        cards.push_back({{"cardType", row.text("card_type")},
                         {"quality", row.integer("quality")},
                         {"snapshot", row.parsed("snapshot")},
                         {"word", ratedWord(call, row.text("word_id"))}});
    const DayCounts counts = dayCounts(call.db, call.userId, day)[day];
    return {
        {"cards", cards}, {"masteredInSessionCount", counts.mastered}, {"newCount", counts.first}, {"studyDate", day}};
}
