#include "app/domain/chat/ai_provider.h"

AiProviderInfo infoOf(AiProvider provider)
{
    if (provider == AiProvider::claude)
        return {u"Claude"_s, u"Anthropic"_s, ChatEngineKind::claude};
    return {u"OpenAI"_s, u"OpenAI"_s, ChatEngineKind::openai};
}

AiProvider aiProviderFromName(QStringView name) { return fromName<AiProvider>(name).value_or(AiProvider::openai); }

AiModelInfo infoOf(AiModel model)
{
    switch (model) {
    case AiModel::openaiLuna:
        return {u"gpt-6-luna"_s, u"GPT-6 Luna"_s, AiProvider::openai};
    case AiModel::openaiTerra:
        return {u"gpt-6.1-terra"_s, u"GPT-6.1 Terra"_s, AiProvider::openai};
    case AiModel::openaiSol:
        return {u"gpt-6.2-sol"_s, u"GPT-6.2 Sol"_s, AiProvider::openai};
    case AiModel::claudeHaiku:
        return {u"claude-haiku-5-5"_s, u"Claude Haiku 5.5"_s, AiProvider::claude};
    case AiModel::claudeSonnet:
        return {u"claude-sonnet-5-5"_s, u"Claude Sonnet 5.5"_s, AiProvider::claude};
    case AiModel::claudeOpus:
        break;
    }
    return {u"claude-opus-5-5"_s, u"Claude Opus 5.5"_s, AiProvider::claude};
}

QList<AiModel> chatModels(AiProvider provider)
{
    if (provider == AiProvider::claude)
        return {AiModel::claudeHaiku, AiModel::claudeSonnet, AiModel::claudeOpus};
    return {AiModel::openaiLuna, AiModel::openaiTerra, AiModel::openaiSol};
}

AiModel fixedModel(AiProvider provider) { return chatModels(provider).at(0); }
AiModel defaultModel(AiProvider provider) { return chatModels(provider).at(1); }

AiModel modelFor(AiProvider provider, QStringView id)
{
    for (const AiModel model : chatModels(provider)) {
        if (infoOf(model).id == id)
            return model;
    }
    return defaultModel(provider);
}

bool usesLegacyProviderConsent(AiModel model) { return model == fixedModel(infoOf(model).provider); }
