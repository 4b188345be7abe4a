#include "app/native/writing/handwriting.h"

// Nothing recognises handwriting yet.
constinit const Provider<bool> handwritingSupportedProvider{[](Ref) { return false; }};
constinit const FutureProvider<bool> handwritingModelReadyProvider{[](Ref) { return Task<bool>::ready(false); },
                                                                   Life::Watched};
