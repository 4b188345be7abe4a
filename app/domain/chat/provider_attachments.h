#pragma once
#include "app/domain/chat/attachment_content.h"
#include "app/domain/chat/chat_message.h"

// The files and photos of a conversation on their way into a request, for every provider.

using Attachments = QHash<QString, AttachmentContent>;

// What a row carries, in its order: a note in place of each that is not among `attachments`.
QList<AttachmentContent> attachmentsOf(const ChatMessage &row, const Attachments &attachments);

// What a provider counts for each, however large it is.
struct AttachmentTokens
{
    qint64 image;
    qint64 pdf;
};

// What a request may still grow by.
struct RequestRoom
{
    qint64 tokens; // estimated
    qint64 bytes;
    bool isEnough() const { return tokens >= 0 && bytes >= 0; }
    RequestRoom without(const RequestRoom &taken) const { return {tokens - taken.tokens, bytes - taken.bytes}; }
};
// What earlier turns leave free for the present one. Whatever that adds, its requests all begin alike: a provider may
// refuse what it has thought behind another beginning.
inline constexpr RequestRoom roomForTurn{.tokens = 100'000, .bytes = 2'000'000};

// The question, which is the newest row of the user, keeps its attachments: none when there is no room for them `now`.
// Of those before it the newest stay, and a note takes the place of what was too much when the turn `began`. What was
// sent several times, as with an edited question, is there once, at its first place: the provider has read it there and
// asks less for it.
std::optional<Attachments> attachmentsWithin(RequestRoom began, RequestRoom now, const ChatRows &rows,
                                             const Attachments &attachments, AttachmentTokens tokens);
