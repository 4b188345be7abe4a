#pragma once
#include "app/domain/game/capture_profile.h"
#include "platform/channels/channels.h"
#include "platform/state/provider.h"

// One region of a captured window or display.
struct RegionCapture
{
    QString id;  // of the region
    QString key; // the same for the same pixels
    // None when the caller has the frame already. A picture too large to be handed over whole comes smaller, for
    // recognition only.
    QByteArray bytes = {};
    QByteArray recognitionBytes = {};

    const QByteArray &readable() const { return bytes.isEmpty() ? recognitionBytes : bytes; }
};

struct RegionReading
{
    QString code;
    QString status; // "ok", "empty", or something went wrong
    QString text;
};

// What capture profiles ask of the program around us. Calls fail with its codes, as a ChannelFailure.
class GameProfileBridge
{
public:
    explicit GameProfileBridge(std::shared_ptr<Channels> channels) : m_channels(std::move(channels)) {}

    Task<QList<GameProfileTarget>> targets() const;
    // `previousKeys`: by region, the frames that need not be sent. Regions that a window of ours covers are left out.
    Task<QList<RegionCapture>> capture(const QString &targetId, const QList<CaptureRegion> &regions,
                                       const QHash<QString, QString> &previousKeys, bool preview = false) const;
    Task<RegionReading> recognize(const RegionCapture &capture) const;
    Task<> configure(bool active, bool running) const;

private:
    const std::shared_ptr<Channels> m_channels;
};
extern const Provider<std::shared_ptr<GameProfileBridge>> gameProfileBridgeProvider;
