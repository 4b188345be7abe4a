#include "app/ui/ask_ai/key_setup_view_model.h"

#include "app/data/auth/auth_controller.h"
#include "app/data/chat/ai_chat_settings.h"
#include "app/data/chat/key_storage.h"
#include "app/data/services/providers/key_check.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<ApiKeySetupViewModel> apiKeySetupViewModelProvider{Life::Watched};

TextKey keyProblem(ApiKeyFormatIssue issue)
{
    switch (issue) {
    case ApiKeyFormatIssue::whitespace:
        return "openAiKey.formatWhitespace";
    case ApiKeyFormatIssue::adminKey:
        return "openAiKey.formatAdmin";
    case ApiKeyFormatIssue::tooLong:
        return "openAiKey.formatTooLong";
    case ApiKeyFormatIssue::empty:
    case ApiKeyFormatIssue::notAKey:
        break;
    }
    return "openAiKey.formatNotKey";
}

TextKey keyProblem(InferFailure failure)
{
    switch (failure) {
    case InferFailure::authRejected:
        return "openAiKey.errAuth";
    case InferFailure::permissionDenied:
        return "openAiKey.errPermission";
    case InferFailure::regionUnsupported:
        return "openAiKey.errRegion";
    case InferFailure::modelUnavailable:
        return "openAiKey.errModel";
    case InferFailure::quotaExhausted:
        return "openAiKey.errQuota";
    case InferFailure::rateLimited:
    case InferFailure::overloaded:
        return "openAiKey.errBusy";
    case InferFailure::network:
    case InferFailure::timeout:
        return "openAiKey.errNetwork";
    case InferFailure::badRequest:
    case InferFailure::attachmentRejected:
    case InferFailure::contentFiltered:
    case InferFailure::engineFailed:
    case InferFailure::keyMissing:
    case InferFailure::contextOverflow:
        break;
    }
    return "openAiKey.errOther";
}

ApiKeySetupState ApiKeySetupViewModel::build()
{
    ref.onDispose([this] { m_cancel.cancel(); });
    ref.listen(authControllerProvider, [this](const AuthState &previous, const AuthState &next) {
        if (previous.userId() == next.userId())
            return;
        m_cancel.cancel();
        setState({ApiKeySetupState::Abandoned});
    });
    return {};
}

Task<> ApiKeySetupViewModel::verifyAndSave(QString text, AiProvider provider)
{
    if (state().isChecking() || state().isAbandoned())
        return Task<>::ready();
    const auto parsed = ByokApiKey::parse(provider, text);
    if (const auto *key = std::get_if<ByokApiKey>(&parsed))
        return verifyAndSave(*key);
    refuse(keyProblem(std::get<ApiKeyFormatIssue>(parsed)));
    return Task<>::ready();
}

Task<> ApiKeySetupViewModel::verifyAndSave(ByokApiKey key)
{
    const QString userId = ref.read(currentUserIdProvider);
    if (userId.isEmpty())
        throw std::runtime_error("Sign in to save an API key");
    if (!ref.read(aiChatSettingsProvider).consentedTo(key.provider()))
        throw std::runtime_error("Ask for the provider consent before the key");
    const CancelToken cancel = m_cancel = CancelToken();
    setState({ApiKeySetupState::Checking});
    const auto failure = co_await ref.read(keyCheckOf(key.provider()))(key, cancel);
    if (cancel.isCancelled())
        co_return;
    if (failure)
        co_return refuse(keyProblem(*failure));
    const auto saved = ref.notifier(byokKeyProviderOf(key.provider())).save(key, userId);
    co_await ended(saved);
    if (cancel.isCancelled())
        co_return;
    if (saved.failure())
        refuse(keyProblem(InferFailure::engineFailed));
    else
        setState({ApiKeySetupState::Saved});
}
