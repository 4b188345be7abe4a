#include "l10n/l10n.h"

#include "l10n/fill_text.h"
#include "l10n/texts.h"

static constexpr char settingsProperty[] = "localeSettings";

void useLocaleSettings(QQmlEngine &engine, LocaleSettings &settings)
{
    engine.setProperty(settingsProperty, QVariant::fromValue(&settings));
}

L10n *L10n::create(QQmlEngine *engine, QJSEngine *)
{
    auto *own = engine->property(settingsProperty).value<LocaleSettings *>();
    return new L10n(*engine, own ? *own : LocaleSettings::instance());
}

L10n::L10n(QQmlEngine &engine, LocaleSettings &settings) : m_settings(settings)
{
    // The closure keeps the object: `this` is something else in a function that QML took out of a property.
    m_t = engine.evaluate(u"(texts => (key, values) => texts.lookUp(key, values))"_s).call({engine.newQObject(this)});
    connect(&settings, &LocaleSettings::localeChanged, this, &L10n::languageChanged);
}

QString L10n::lookUp(const QVariant &key, const QJSValue &values) const
{
    const TextKey found =
        key.metaType() == QMetaType::fromType<TextKey>() ? key.value<TextKey>() : TextKey::find(key.toString());
    if (found.isEmpty()) {
        if (const QString name = key.toString(); !name.isEmpty())
            qWarning("There is no text %s", qUtf8Printable(name));
        return {};
    }
    return fillText(rawText(m_settings.currentLocale(), found), [&](QStringView name) -> std::optional<QString> {
        const QJSValue value = values.property(name.toString());
        return value.isUndefined() ? std::nullopt : std::optional(value.toString());
    });
}
