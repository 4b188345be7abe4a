#include "app/native/listening/listen_session_state.h"

TextKey ListenSessionState::phaseLabel() const
{
    switch (phase) {
    case ListenPhase::word:
        return "listen.phaseWord";
    case ListenPhase::meaning:
        return "listen.phaseMeaning";
    case ListenPhase::example:
        return "listen.phaseExample";
    case ListenPhase::done:
        break;
    }
    return "listen.complete";
}
