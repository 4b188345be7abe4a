#include "app/data/chat/ai_preferences.h"

#include "app/data/local/stores.h"

static const auto languageKey = u"ai_response_language"_s;
static const auto styleKey = u"ai_response_style"_s;
static const auto furiganaKey = u"ai_furigana"_s;

constinit const NotifierProvider<AiPreferencesNotifier> aiPreferencesProvider{};

AiResponseLanguage AiPreferences::replyLanguage(AppLanguage interface) const
{
    return language.value_or(interface == AppLanguage::en ? AiResponseLanguage::en : AiResponseLanguage::ko);
}

AiPreferences AiPreferencesNotifier::build()
{
    const auto store = ref.watch(preferenceStoreProvider);
    return {
        .language = fromName<AiResponseLanguage>(store->read<QString>(languageKey).value_or(QString())),
        .style = fromName<AiResponseStyle>(store->read<QString>(styleKey).value_or(QString()))
                     .value_or(AiResponseStyle::concise),
        .furigana = store->read<bool>(furiganaKey).value_or(true),
    };
}

Task<> AiPreferencesNotifier::setLanguage(std::optional<AiResponseLanguage> language)
{
    const auto store = ref.read(preferenceStoreProvider);
    co_await (language ? store->write(languageKey, nameOf(*language)) : store->remove(languageKey));
    set(&AiPreferences::language, language);
}

Task<> AiPreferencesNotifier::setStyle(AiResponseStyle style)
{
    co_await ref.read(preferenceStoreProvider)->write(styleKey, nameOf(style));
    set(&AiPreferences::style, style);
}

Task<> AiPreferencesNotifier::setFurigana(bool shown)
{
    co_await ref.read(preferenceStoreProvider)->write(furiganaKey, shown);
    set(&AiPreferences::furigana, shown);
}

template <typename T>
void AiPreferencesNotifier::set(T AiPreferences::*field, T value)
{
    AiPreferences next = state();
    next.*field = value;
    setState(next);
}
