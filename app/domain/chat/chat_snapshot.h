#pragma once
#include "app/domain/chat/chat_records.h"

#include <vector>

// A snapshot is {"sessions": […]}, with the session records of any number of conversations.

// The records of a snapshot from elsewhere, each message in the form we write ourselves. Throws a JsonError when
// anything in it cannot be used.
std::vector<Json> validatedSessions(const QByteArray &snapshot, AppLocale labels);
Json validatedSession(Json session, AppLocale labels);
// The digest of a copy from elsewhere; throws a JsonError for one that cannot be taken over.
QString conversationDigest(const Json &session);

// Both copies of one conversation made one. No turn is lost; of a turn that differs, the finished one stays, or else
// the later one. `local` keeps what never leaves the device: attachments, sources and dictionary entries.
Json mergedSession(const Json &local, const Json &incoming, AppLocale labels);

// What is to be stored when a screen saves its rows: turns that reached the store after the screen had loaded its own
// stay, and so does what answers or continues a turn of its own.
ChatRows withTurnsFromElsewhere(const ChatRows &saved, const ChatRows &stored);
