#pragma once
#include <QString>

#include <stdexcept>

// A refusal whose message is a sentence for the model: it says what to do instead.
class ChatToolError : public std::runtime_error
{
public:
    explicit ChatToolError(const QString &message) : std::runtime_error(message.toStdString()) {}
    QString message() const { return QString::fromUtf8(what()); }
};

// A reference that is unknown, or that two identifiers share.
class UnresolvedRefError : public ChatToolError
{
public:
    explicit UnresolvedRefError(const QString &ref)
        : ChatToolError(u"UnresolvedRefError: \"%1\" is not a known id — call search_words or re-check "
                        "the list above for the real id."_s.arg(ref))
    {}
};
