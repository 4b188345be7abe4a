#include "app/data/services/providers/key_check.h"

constinit const Provider<KeyCheck, AiProvider> keyCheckOf{[](Ref ref, const AiProvider &provider) -> KeyCheck {
    return [](ByokApiKey, CancelToken) { return Task<std::optional<InferFailure>>::ready(InferFailure::engineFailed); };
}};
