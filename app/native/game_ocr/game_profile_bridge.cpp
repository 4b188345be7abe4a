#include "app/native/game_ocr/game_profile_bridge.h"

#include "platform/channels/channels_provider.h"

static const QString methods = u"tamiro/game-ocr"_s;

static Task<QList<GameProfileTarget>> targetsFrom(std::shared_ptr<Channels> channels)
{
    QList<GameProfileTarget> targets;
    for (const QVariant &target : (co_await channels->call(methods, u"listProfileTargets"_s)).toList())
        targets << GameProfileTarget::fromMap(target.toMap());
    co_return targets;
}

static RegionCapture captureIn(const QVariantMap &map)
{
    const QVariant id = map.value(u"id"_s), key = map.value(u"frameKey"_s);
    if (id.typeId() != QMetaType::QString || key.typeId() != QMetaType::QString)
        throw std::runtime_error("a captured region has no name");
    return {id.toString(), key.toString(), map.value(u"bytes"_s).toByteArray(),
            map.value(u"recognitionBytes"_s).toByteArray()};
}

static Task<QList<RegionCapture>> capturesFrom(std::shared_ptr<Channels> channels, QVariantMap arguments)
{
    QList<RegionCapture> captures;
    for (const QVariant &capture : (co_await channels->call(methods, u"captureProfileRegions"_s, arguments)).toList())
        captures << captureIn(capture.toMap());
    co_return captures;
}

static Task<RegionReading> readingOf(std::shared_ptr<Channels> channels, QByteArray picture)
{
    const QVariantMap reply =
        (co_await channels->call(methods, u"recognizeProfileImage"_s, {{u"bytes"_s, picture}})).toMap();
    co_return RegionReading{reply.value(u"code"_s, u"captureFailed"_s).toString(),
                            reply.value(u"status"_s, u"error"_s).toString(), reply.value(u"text"_s).toString()};
}

static Task<> configured(std::shared_ptr<Channels> channels, bool active, bool running)
{
    co_await channels->call(methods, u"configureProfileCapture"_s, {{u"active"_s, active}, {u"running"_s, running}});
}

Task<QList<GameProfileTarget>> GameProfileBridge::targets() const { return targetsFrom(m_channels); }

Task<QList<RegionCapture>> GameProfileBridge::capture(const QString &targetId, const QList<CaptureRegion> &regions,
                                                      const QHash<QString, QString> &previousKeys, bool preview) const
{
    QVariantList areas;
    for (const CaptureRegion &region : regions)
        areas << region.coordinates();
    QVariantMap keys;
    for (auto key = previousKeys.cbegin(); key != previousKeys.cend(); ++key)
        keys.insert(key.key(), key.value());
    QVariantMap arguments{{u"targetId"_s, targetId}, {u"regions"_s, areas}, {u"previousKeys"_s, keys}};
    if (preview)
        arguments.insert(u"preview"_s, true);
    return capturesFrom(m_channels, arguments);
}

Task<RegionReading> GameProfileBridge::recognize(const RegionCapture &capture) const
{
    if (capture.readable().isEmpty())
        return Task<RegionReading>::ready({u"invalidImage"_s, u"error"_s, QString()});
    return readingOf(m_channels, capture.readable());
}

Task<> GameProfileBridge::configure(bool active, bool running) const { return configured(m_channels, active, running); }

constinit const Provider<std::shared_ptr<GameProfileBridge>> gameProfileBridgeProvider{
    [](Ref ref) { return std::make_shared<GameProfileBridge>(ref.read(channelsProvider)); }};
