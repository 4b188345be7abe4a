#pragma once
#include "app/domain/scan/segment_refinement.h"
#include "platform/state/provider.h"

// Corrects the candidates of the next scan; it gives them back as they are while the user has no model do it.
extern const Provider<SegmentRefiner> segmentRefinerProvider;

// Who does that: "OpenAI" as the user knows it, and the company that it is paid to.
struct ScanRefineProvider
{
    QString label, company;
    bool operator==(const ScanRefineProvider &) const = default;
};
extern const Provider<std::optional<ScanRefineProvider>> scanRefineProviderProvider;
