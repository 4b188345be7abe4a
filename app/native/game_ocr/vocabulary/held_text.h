#pragma once
#include "app/domain/game/game_event.h"

// What is read while the user works on a text: the newest waits until they have finished.
class HeldText
{
public:
    struct ProfileText
    {
        QString text;
        bool forOverlay = true;
    };
    bool isHolding = false;

    void keep(const GameOcrResultEvent &result)
    {
        if (!m_result || m_result->sequence < result.sequence)
            m_result = result;
    }
    void keep(ProfileText text) { m_profileText = std::move(text); }
    void forget() { m_result.reset(), m_profileText.reset(); }

    std::optional<GameOcrResultEvent> takeResult() { return std::exchange(m_result, std::nullopt); }
    std::optional<ProfileText> takeProfileText() { return std::exchange(m_profileText, std::nullopt); }

private:
    std::optional<GameOcrResultEvent> m_result;
    std::optional<ProfileText> m_profileText;
};
