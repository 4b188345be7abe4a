#pragma once
#include "l10n/locale_settings.h"

#include <QJSValue>
#include <QQmlEngine>

// The texts in QML:
//
//     text: L10n.t("common.cancel")
//     text: L10n.t("common.removeTag", {tag: modelData})
//
// A number appears as JavaScript writes it (1, 0.5); who wants 1.0 passes value.toFixed(1).
//
// `t` is a property that holds a function and notifies when the language changes: a binding that calls it is
// worked out again by itself.
class L10n : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QJSValue t READ t NOTIFY languageChanged)
    Q_PROPERTY(QString language READ language NOTIFY languageChanged)
    QML_ELEMENT
    QML_SINGLETON
public:
    static L10n *create(QQmlEngine *engine, QJSEngine *);

    QJSValue t() const { return m_t; }
    QString language() const { return AppLocaleUtils::languageCode(m_settings.currentLocale()); }

    // `key` is a text's key or a TextKey.
    Q_INVOKABLE QString lookUp(const QVariant &key, const QJSValue &values) const;

Q_SIGNALS:
    void languageChanged();

private:
    L10n(QQmlEngine &engine, LocaleSettings &settings);

    const LocaleSettings &m_settings;
    QJSValue m_t;
};

// Lets an engine follow settings of its own in place of the main window's; to be called before its first
// screen loads. The settings must outlive the engine.
void useLocaleSettings(QQmlEngine &engine, LocaleSettings &settings);
