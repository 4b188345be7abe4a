#include "app/native/game_ocr/vocabulary/overlay_text.h"

#include "platform/async/ended.h"

// Nobody finishes any more what was being done for it.
static void end(GameVocabularySnapshot &text)
{
    if (text.translationStatus != GameTranslationStatus::ready)
        text.translationStatus = GameTranslationStatus::idle;
    if (text.phase == GameVocabularyPhase::loading) { // and can be looked up again
        text.phase = GameVocabularyPhase::error;
        text.code = u"cancelled"_s;
    }
}

void OverlayText::show(const ShownText &shown, const QString &aiFailure)
{
    if (m_follows)
        m_text = shown.text();
    else
        end(m_text);
    GameVocabularySnapshot next = shown.withNews(m_text);
    if (!aiFailure.isEmpty() && !shown.tellsOfSaving()) // that is newer, or a word wasn't saved
        next.code = aiFailure;
    if (next == m_sent)
        return;
    m_sent = next;
    ended(m_bridge->publishVocabulary(next)).detach();
}
