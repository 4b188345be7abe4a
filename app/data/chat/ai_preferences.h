#pragma once
#include "app/domain/app_language.h"
#include "app/domain/chat/ai_response.h"
#include "platform/state/provider.h"

// How the assistant answers on this machine, whoever is signed in.
struct AiPreferences
{
    std::optional<AiResponseLanguage> language = {}; // none: that of the interface
    AiResponseStyle style = AiResponseStyle::concise;
    bool furigana = true; // readings over kanji

    AiResponseLanguage replyLanguage(AppLanguage interface) const;
    bool operator==(const AiPreferences &) const = default;
};

class AiPreferencesNotifier : public Notifier<AiPreferences>
{
    Q_OBJECT
public:
    AiPreferences build() override;
    Task<> setLanguage(std::optional<AiResponseLanguage> language);
    Task<> setStyle(AiResponseStyle style);
    Task<> setFurigana(bool shown);

private:
    template <typename T>
    void set(T AiPreferences::*field, T value);
};
extern const NotifierProvider<AiPreferencesNotifier> aiPreferencesProvider;
