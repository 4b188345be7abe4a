#include "app/data/local/listen_settings.h"

#include "app/data/local/stores.h"

template <typename T>
struct StoredField
{
    T ListenSettings::*field;
    QString key;
};

static const StoredField<int> counts[]{
    {&ListenSettings::sessionWordCount, u"settings_listen_session_word_count"_s},
    {&ListenSettings::wordRepeats, u"settings_listen_word_repeats"_s},
    {&ListenSettings::meaningRepeats, u"settings_listen_meaning_repeats"_s},
    {&ListenSettings::exampleRepeats, u"settings_listen_example_repeats"_s},
};
static const StoredField<double> measures[]{
    {&ListenSettings::speechRate, u"settings_listen_speech_rate"_s},
    {&ListenSettings::gapSeconds, u"settings_listen_gap_seconds"_s},
};

static QString keyOf(int ListenSettings::*field)
{
    return std::ranges::find(counts, field, &StoredField<int>::field)->key;
}
static QString keyOf(double ListenSettings::*field)
{
    return std::ranges::find(measures, field, &StoredField<double>::field)->key;
}

ListenSettings ListenSettingsController::build()
{
    const auto store = ref.watch(preferenceStoreProvider);
    ListenSettings settings;
    for (const auto &[field, key] : counts)
        settings.*field = int(store->read<qint64>(key).value_or(settings.*field));
    for (const auto &[field, key] : measures)
        settings.*field = store->read<double>(key).value_or(settings.*field);
    return settings;
}

Task<> ListenSettingsController::store(int ListenSettings::*field, int value)
{
    co_await ref.read(preferenceStoreProvider)->write(keyOf(field), qint64(value));
    ListenSettings next = state();
    next.*field = value;
    setState(next);
}

Task<> ListenSettingsController::store(double ListenSettings::*field, double value)
{
    co_await ref.read(preferenceStoreProvider)->write(keyOf(field), value);
    ListenSettings next = state();
    next.*field = value;
    setState(next);
}

constinit const NotifierProvider<ListenSettingsController> listenSettingsProvider{};
