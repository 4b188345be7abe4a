#include "app/data/services/claude/claude_errors.h"

#include "app/domain/chat/json_member.h"
#include "app/domain/chat/provider_stream.h"

#include <QRegularExpression>

namespace {

// Several causes share a status and a type: only the message tells them apart.
struct ErrorFacts
{
    QString type;
    bool noCredit = false;
    bool tooLong = false;
    bool filtered = false;
    bool aboutAttachment = false;
};

} // namespace

static ErrorFacts factsOf(const Json &error)
{
    static const QRegularExpression noCredit(u"credit balance|billing|spend limit|usage limit"_s,
                                             QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression tooLong(u"prompt is too long|context window|too many tokens"_s,
                                            QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression filtered(u"content filter"_s, QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression attachment(u"\\b(pdfs?|pages?|documents?|files?|images?)\\b"_s,
                                               QRegularExpression::CaseInsensitiveOption);
    const QString message = textMember(error, "message").value_or(QString());
    return {.type = textMember(error, "type").value_or(QString()),
            .noCredit = noCredit.match(message).hasMatch(),
            .tooLong = tooLong.match(message).hasMatch(),
            .filtered = filtered.match(message).hasMatch(),
            .aboutAttachment = attachment.match(message).hasMatch()};
}

static ErrorFacts factsIn(const QByteArray &body)
{
    const auto reply = readObject(body);
    const auto error = reply ? reply->find("error") : Json::const_iterator();
    return reply && error != reply->end() && error->is_object() ? factsOf(*error) : ErrorFacts();
}

static ProviderError badRequestOf(const ErrorFacts &facts)
{
    if (facts.noCredit || facts.type == u"billing_error")
        return ProviderError::billing;
    if (facts.tooLong)
        return ProviderError::inputTooLarge;
    if (facts.filtered)
        return ProviderError::contentFiltered;
    return facts.aboutAttachment ? ProviderError::attachmentRejected : ProviderError::badRequest;
}

ProviderError claudeErrorOf(int status, const QByteArray &body)
{
    const ErrorFacts facts = factsIn(body);
    switch (status) {
    case 400:
        return badRequestOf(facts);
    case 401:
        return ProviderError::auth;
    case 402:
        return ProviderError::billing;
    case 403:
        return ProviderError::permission;
    case 404:
        return ProviderError::modelUnavailable;
    case 413:
        return facts.aboutAttachment ? ProviderError::attachmentRejected : ProviderError::inputTooLarge;
    case 429:
        return facts.noCredit ? ProviderError::billing : ProviderError::rateLimited;
    case 500:
    case 502:
    case 503:
    case 504:
    case 529:
        return ProviderError::unavailable;
    }
    return ProviderError::unexpected;
}

ProviderError claudeErrorIn(const Json &error)
{
    static const QHash<QString, ProviderError> known{
        {u"overloaded_error"_s, ProviderError::unavailable},   {u"api_error"_s, ProviderError::unavailable},
        {u"rate_limit_error"_s, ProviderError::rateLimited},   {u"authentication_error"_s, ProviderError::auth},
        {u"permission_error"_s, ProviderError::permission},    {u"not_found_error"_s, ProviderError::modelUnavailable},
        {u"request_too_large"_s, ProviderError::inputTooLarge}};
    const ErrorFacts facts = factsOf(error);
    if (const auto found = known.constFind(facts.type); found != known.cend())
        return *found;
    const ProviderError cause = badRequestOf(facts);
    return cause == ProviderError::badRequest && facts.type != u"invalid_request_error" ? ProviderError::unexpected
                                                                                        : cause;
}
