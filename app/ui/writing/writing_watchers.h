#pragma once
#include "app/native/writing/handwriting.h"
#include "platform/state/provider_watcher.h"

// Whether what reads handwriting is ready. `notifier.download()` makes it so, and answers whether it is.
class HandwritingReady : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    HandwritingReady() : ProviderWatcher(watching(textRecognitionReadyProvider)) {}
};

// Whether handwriting is offered at all.
class HandwritingSupported : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    HandwritingSupported() : ProviderWatcher(watching(handwritingSupportedProvider)) {}
};
