#pragma once
#include "app/data/auth/user_work.h"
#include "app/domain/game/recent_texts.h"
#include "app/domain/game/vocabulary.h"
#include "app/native/game_ocr/vocabulary/ai_switch.h"

// The Korean translation of the text on show, while the user wants it. Texts that come again aren't paid for twice.
class TextTranslation : public KeptAlive
{
public:
    // `changed` is called when an answer has come, or the translation has ended by itself; not within other calls.
    TextTranslation(Ref ref, std::function<void()> changed);

    GameTranslationStatus status() const { return m_status; }
    const QString &translation() const { return m_translation; }

    bool isOn() const { return m_switch != nullptr; }
    void switchOn(); // stays off without a user, their key and their consent
    void switchOff();

    const QString &source() const { return m_source; }
    void setSource(const QString &source);
    void translateAgain() { begin(); }
    void clear(); // leaves the switch as it is

private:
    void begin();
    void stop();
    void show(const QString &translation);
    Task<> translate(QString source, QString identity, UserWork work);

    const Ref m_ref;
    const std::function<void()> m_changed;
    AiSwitch m_switch;
    QString m_source;
    QString m_identity;
    GameTranslationStatus m_status = GameTranslationStatus::idle;
    QString m_translation;
    CancelToken m_request;
    RecentTexts<QString> m_known{32}; // by identity of the text
};
