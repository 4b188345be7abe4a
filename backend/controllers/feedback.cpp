#include "backend/accounts/attempts.h"
#include "backend/feedback/sent_items.h"
#include "backend/server/routes.h"
#include "backend/server/seeds.h"

static const Schema schema{R"(
create table if not exists sent_items (
    place integer primary key autoincrement,
    id text not null unique,
    user_id text not null references users(id) on delete cascade,
    kind text not null,
    subject text,
    reading text,
    detail text,
    note text,
    status text not null default 'pending',
    created_at text not null
);
create index if not exists sent_items_of_user on sent_items(user_id, place);
)"};

void keepSentItem(Call &call, const SentItem &item)
{
    refuseAfter(call, "sent " + item.kind, call.userId, 20, 3600);
    call.db.run("insert into sent_items (id, user_id, kind, subject, reading, detail, note, created_at) "
                "values (?, ?, ?, ?, ?, ?, ?, ?)",
                newId(), call.userId, item.kind, item.subject, item.reading, item.detail, item.note, call.now());
}

static Reply submitFeedback(Call &call)
{
    keepSentItem(
        call,
        {.kind = "app_feedback", .detail = call.body.optionalText("category"), .note = call.body.text("message")});
    return Reply::nothing();
}

static Json historyItem(const Row &row)
{
    return {{"createdAt", row.text("created_at")},
            {"detail", row.json("detail")},
            {"id", row.text("id")},
            {"kind", row.text("kind")},
            {"note", row.json("note")},
            {"reading", row.json("reading")},
            {"status", row.text("status")},
            {"subject", row.json("subject")}};
}

static Reply listHistory(Call &call)
{
    const long long limit = std::clamp(call.queryInteger("limit", 20), 1LL, 100LL);
    Json items = Json::array(), cursor = nullptr;
    long long last = 0;
    for (const Row &row :
         call.db.rows("select * from sent_items where user_id = ?1 and (?2 = 0 or place < ?2) and (?3 is null or kind "
                      "= ?3) "
                      "and (?4 is null or instr(lower(coalesce(subject, '') || ' ' || coalesce(reading, '') || ' ' || "
                      "coalesce(note, '')), lower(?4))) order by place desc limit ?5",
                      call.userId, call.queryInteger("before", 0), call.query("kind"), call.query("q"), limit + 1)) {
        if (static_cast<long long>(items.size()) == limit) {
            cursor = std::to_string(last);
            break;
        }
        last = row.integer("place");
        items.push_back(historyItem(row));
    }
    return Json{{"items", items}, {"nextCursor", cursor}};
}

static std::optional<std::string> textOrNone(const Json &value)
{
    return value.is_null() ? std::nullopt : std::optional(value.get<std::string>());
}

static void sowSentItems(Backend &backend, const Json &items)
{
    const std::string learner = backend.db.first("select id from users order by rowid limit 1")->text("id");
    for (const Json &item : items)
        backend.db.run("insert into sent_items (id, user_id, kind, subject, reading, detail, note, status, "
                       "created_at) values (?, ?, ?, ?, ?, ?, ?, ?, ?)",
                       newId(), learner, item.at("kind").get<std::string>(), textOrNone(item.at("subject")),
                       textOrNone(item.at("reading")), textOrNone(item.at("detail")), textOrNone(item.at("note")),
                       item.at("status").get<std::string>(),
                       timeText(backend.clock.now().addDays(-item.at("daysAgo").get<int>())));
}

static const Seed seed{40, "feedback.json", sowSentItems};

static const Routes routes{{"POST", "/v1/feedback", submitFeedback}, {"GET", "/v1/feedback/history", listHistory}};
