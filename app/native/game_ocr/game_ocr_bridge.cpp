#include "app/native/game_ocr/game_ocr_bridge.h"

#include "platform/channels/channels_provider.h"

static const QString methods = u"tamiro/game-ocr"_s;
static const QString events = u"tamiro/game-ocr/events"_s;

static Task<> tell(std::shared_ptr<Channels> channels, QString method, QVariantMap arguments = {})
{
    co_await channels->call(methods, method, arguments);
}

static Task<QByteArray> picture(std::shared_ptr<Channels> channels, QString method, QVariantMap arguments = {})
{
    const QByteArray bytes = (co_await channels->call(methods, method, arguments)).toByteArray();
    if (bytes.isEmpty() || bytes.size() > GameOcrBridge::largestPicture)
        throw ChannelFailure(u"ocr_image_unavailable"_s);
    co_return bytes;
}

static Task<GameOcrStateEvent> stateFrom(std::shared_ptr<Channels> channels)
{
    const auto event = parseGameOcrEvent((co_await channels->call(methods, u"status"_s)).toMap());
    if (!event || !std::holds_alternative<GameOcrStateEvent>(*event))
        throw std::runtime_error("Invalid OCR state");
    co_return std::get<GameOcrStateEvent>(*event);
}

static Task<qint64> barrierFrom(std::shared_ptr<Channels> channels)
{
    const QVariant barrier = co_await channels->call(methods, u"resetSession"_s);
    if (!barrier.canConvert<qint64>() || barrier.toLongLong() < 0)
        throw std::runtime_error("Invalid OCR reset barrier");
    co_return barrier.toLongLong();
}

std::shared_ptr<void> GameOcrBridge::listen(std::function<void(const GameOcrEvent &)> listener) const
{
    return m_channels->listen(events, [listener = std::move(listener)](const QVariantMap &message) {
        if (const auto event = parseGameOcrEvent(message))
            listener(*event);
    });
}

Task<> GameOcrBridge::configure(const QString &locale, const QString &theme) const
{
    return tell(m_channels, u"configure"_s, {{u"locale"_s, locale}, {u"theme"_s, theme}});
}

Task<GameOcrStateEvent> GameOcrBridge::status() const { return stateFrom(m_channels); }

Task<> GameOcrBridge::start(int intervalMs) const
{
    return tell(m_channels, u"start"_s, {{u"intervalMs"_s, intervalMs}});
}

Task<> GameOcrBridge::stop() const { return tell(m_channels, u"stop"_s); }

Task<qint64> GameOcrBridge::resetSession() const { return barrierFrom(m_channels); }

Task<> GameOcrBridge::selectRegion() const { return tell(m_channels, u"selectRegion"_s); }

Task<> GameOcrBridge::showOverlay() const { return tell(m_channels, u"showOverlay"_s); }

Task<> GameOcrBridge::hideOverlay() const { return tell(m_channels, u"hideOverlay"_s); }

Task<> GameOcrBridge::openOcrSettings() const { return tell(m_channels, u"openOcrSettings"_s); }

Task<> GameOcrBridge::readImage(const QByteArray &picture) const
{
    return tell(m_channels, u"readImage"_s, {{u"bytes"_s, picture}});
}

Task<QByteArray> GameOcrBridge::captureImage() const { return picture(m_channels, u"captureImage"_s); }

Task<QByteArray> GameOcrBridge::imageForSequence(qint64 sequence) const
{
    return picture(m_channels, u"imageForSequence"_s, {{u"sequence"_s, sequence}});
}

Task<> GameOcrBridge::configureLiveAi(bool enabled, bool running) const
{
    return tell(m_channels, u"configureLiveAi"_s, {{u"enabled"_s, enabled}, {u"running"_s, running}});
}

Task<> GameOcrBridge::publishVocabulary(const GameVocabularySnapshot &snapshot) const
{
    return tell(m_channels, u"publishVocabulary"_s, snapshot.toMap());
}

Task<> GameOcrBridge::vocabularyAction(const GameWordAction &action) const
{
    return tell(m_channels, u"vocabularyAction"_s, action.toMap());
}

constinit const Provider<std::shared_ptr<GameOcrBridge>> gameOcrBridgeProvider{
    [](Ref ref) { return std::make_shared<GameOcrBridge>(ref.read(channelsProvider)); }};
