#include "app/ui/settings/ai/ai_preferences_draft.h"

#include "app/ui/core/overlays.h"
#include "app/ui/settings/ai/assistant_at_work.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"

AiPreferencesDraft AiPreferencesDraftNotifier::build()
{
    const AiPreferences stored = ref.read(aiPreferencesProvider);
    return {.saved = stored, .current = stored};
}

void AiPreferencesDraftNotifier::edit(AiPreferences next)
{
    AiPreferencesDraft draft = state();
    draft.current = std::move(next);
    setState(std::move(draft));
}

void AiPreferencesDraftNotifier::setLanguage(const QVariant &name)
{
    AiPreferences next = state().current;
    next.language = fromName<AiResponseLanguage>(name.toString());
    edit(next);
}

void AiPreferencesDraftNotifier::setStyle(const QString &name)
{
    AiPreferences next = state().current;
    next.style = fromName<AiResponseStyle>(name).value_or(next.style);
    edit(next);
}

void AiPreferencesDraftNotifier::setFurigana(bool shown)
{
    AiPreferences next = state().current;
    next.furigana = shown;
    edit(next);
}

Task<> AiPreferencesDraftNotifier::store(AiPreferences saved, AiPreferences next) const
{
    auto &preferences = ref.notifier(aiPreferencesProvider);
    if (next.language != saved.language)
        co_await preferences.setLanguage(next.language);
    if (next.style != saved.style)
        co_await preferences.setStyle(next.style);
    if (next.furigana != saved.furigana)
        co_await preferences.setFurigana(next.furigana);
}

Task<> AiPreferencesDraftNotifier::save()
{
    const AiPreferencesDraft draft = state();
    if (!draft.dirty() || draft.saving)
        co_return;
    setState({.saved = draft.saved, .current = draft.current, .saving = true});
    const auto stored = store(draft.saved, draft.current);
    co_await ended(stored);
    setState({.saved = stored.failure() ? draft.saved : draft.current, .current = state().current});
    stored.result();
}

Reply AiPreferencesDraftNotifier::saveAndTell()
{
    const auto overlays = ref.read(overlaysProvider);
    return assistantIsAtWork(ref.container()) ? Task<>::ready() : saveFor(overlays);
}

Task<> AiPreferencesDraftNotifier::saveFor(std::shared_ptr<Overlays> overlays)
{
    if (co_await succeededOrTold(overlays, save(), "aiSetup.saveFailed"))
        overlays->showTamiroNotice(textOf("aiSetup.saved"));
}

constinit const NotifierProvider<AiPreferencesDraftNotifier> aiPreferencesDraftProvider{Life::Watched};
