#include "app/domain/chat/provider_continuation.h"

#include "app/domain/chat/json_member.h"

const Json &responsesIn(const ProviderContinuation &continuation, AiProvider provider, const QString &anchor)
{
    static const Json none = Json::array();
    const bool isItsOwn = continuation && textMember(*continuation, "provider") == nameOf(provider) &&
                          textMember(*continuation, "anchor") == anchor;
    return isItsOwn ? continuation->at("responses") : none;
}

ProviderContinuation followedBy(const ProviderContinuation &continuation, AiProvider provider, const QString &anchor,
                                Json response)
{
    Json responses = responsesIn(continuation, provider, anchor);
    responses.push_back(std::move(response));
    return std::make_shared<const Json>(Json::object({{"provider", nameOf(provider).toStdString()},
                                                      {"anchor", anchor.toStdString()},
                                                      {"responses", std::move(responses)}}));
}
