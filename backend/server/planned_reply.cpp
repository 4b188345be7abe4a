#include "backend/server/planned_reply.h"
#include "backend/server/controls.h"
#include "backend/server/pieces.h"
#include "backend/server/routes.h"

static QList<QByteArray> cut(const QByteArray &body, std::vector<qsizetype> splits)
{
    QList<QByteArray> pieces;
    qsizetype begin = 0;
    splits.push_back(body.size());
    for (const qsizetype split : splits) {
        if (split > begin && split <= body.size())
            pieces.append(body.sliced(begin, split - begin));
        begin = std::max(begin, split);
    }
    return pieces;
}

Reply PlannedReply::reply(Controls &controls) const
{
    if (splits.empty() && !stopsAt)
        return Reply(answer);
    return Reply::spoken([planned = *this, &controls](const HttpExchange &exchange) {
        const qsizetype stop = planned.stopsAt.value_or(planned.answer.body.size());
        const QByteArray rest = planned.answer.body.sliced(stop);
        exchange.begin(planned.answer);
        sendPieces(exchange, cut(planned.answer.body.first(stop), planned.splits), planned.pause, [=, &controls] {
            const auto goOn = [=] {
                exchange.send(rest);
                exchange.end();
            };
            if (planned.end == End::BreakOff)
                exchange.closeWithoutAnswer();
            else if (planned.end == End::Hold)
                controls.held.push_back(goOn);
            else
                exchange.end();
        });
    });
}

static Reply plan(Call &call)
{
    static const std::map<std::string, PlannedReply::End> ends{{"break-off", PlannedReply::End::BreakOff},
                                                               {"hold", PlannedReply::End::Hold}};
    PlannedReply planned;
    planned.path = call.body.text("path");
    planned.answer = {
        .status = int(call.body.optionalInteger("status").value_or(200)),
        .contentType = QByteArray::fromStdString(call.body.optionalText("contentType").value_or("text/event-stream")),
        .body = QByteArray::fromStdString(call.body.text("body"))};
    if (call.body.has("headers")) {
        for (const auto &[name, value] : call.body.json().at("headers").items())
            planned.answer.headers.append({QByteArray::fromStdString(name), QByteArray::fromStdString(value)});
    }
    if (call.body.has("splits"))
        planned.splits = call.body.json().at("splits").get<std::vector<qsizetype>>();
    planned.pause = std::chrono::milliseconds(call.body.optionalInteger("pause").value_or(0));
    if (const auto stop = call.body.optionalInteger("stopsAt")) {
        planned.stopsAt = std::clamp<qsizetype>(*stop, 0, planned.answer.body.size());
        planned.end = ends.at(call.body.text("then"));
    }
    call.controls.planned.push_back(std::move(planned));
    return Reply::nothing();
}

static const Routes routes{{"POST", "/test/reply", plan, For::Tests}};
