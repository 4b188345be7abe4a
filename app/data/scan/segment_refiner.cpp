#include "app/data/scan/segment_refiner.h"

constinit const Provider<SegmentRefiner> segmentRefinerProvider{[](Ref) -> SegmentRefiner {
    return [](QStringList candidates, const QString &, const CancelToken &) {
        return Task<SegmentRefineResult>::ready({.terms = std::move(candidates)});
    };
}};

constinit const Provider<std::optional<ScanRefineProvider>> scanRefineProviderProvider{
    [](Ref) { return std::optional<ScanRefineProvider>(); }};
