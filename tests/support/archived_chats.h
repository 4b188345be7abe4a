#pragma once
#include "app/domain/chat/archived_chat.h"
#include "tests/support/dev_client.h"

// Puts a new conversation into the learner's archive, as another device would.
inline void putIntoArchive(DevClient &learner, const QString &sessionKey, const ArchivedChat &chat)
{
    const Json generation = learner.get("/v1/ai/archive/info").json["generation"];
    const QByteArray id = "upload-" + sessionKey.toUtf8();
    learner.post("/v1/ai/archive/uploads", {{"expectedRevision", nullptr},
                                            {"generation", generation},
                                            {"messageCount", chat.messageCount},
                                            {"metadataJson", chat.metadata.toStdString()},
                                            {"partCount", chat.parts.size()},
                                            {"sessionKey", sessionKey.toStdString()},
                                            {"uploadId", id.toStdString()}});
    const QByteArray upload = "/v1/ai/archive/uploads/" + id;
    for (int part = 0; part < chat.parts.size(); ++part)
        learner.put(upload + "/parts/" + QByteArray::number(part),
                    {{"generation", generation}, {"messagesJson", chat.parts[part].toStdString()}});
    if (learner.post(upload + "/commit", {{"generation", generation}}).status != 200)
        throw std::runtime_error("the archive took no conversation");
}
