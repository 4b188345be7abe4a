#include "platform/desktop/media_controls.h"

namespace {

class UnseenMediaControls : public MediaControls
{
public:
    Task<> start(Pressed) override { return Task<>::ready(); }
    void show(const MediaItem &) override {}
    void show(const MediaPlayback &) override {}
};

} // namespace

std::shared_ptr<MediaControls> systemMediaControls() { return std::make_shared<UnseenMediaControls>(); }
