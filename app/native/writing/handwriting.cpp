#include "app/native/writing/handwriting.h"

#include "app/native/writing/ink_picture.h"
#include "platform/async/background.h"
#include "platform/channels/channels_provider.h"

static const QString channel = u"tamiro/game-ocr"_s;

// Throws when this is no list of texts.
static QStringList candidatesIn(const QVariant &reply)
{
    static constexpr qsizetype longestCandidate = 500;
    static constexpr qsizetype mostCandidates = 5;
    if (reply.typeId() != QMetaType::QVariantList && reply.typeId() != QMetaType::QStringList)
        throw std::runtime_error("what was read is no list");
    QStringList candidates;
    for (const QVariant &candidate : reply.toList()) {
        if (candidate.typeId() != QMetaType::QString || candidate.toString().size() > longestCandidate)
            throw std::runtime_error("what was read is no text");
        candidates.append(candidate.toString());
    }
    candidates.removeAll(QString());
    return candidates.first(std::min(mostCandidates, candidates.size()));
}

static Task<HandwritingResult> readWith(std::shared_ptr<Channels> channels, QList<InkStroke> strokes)
{
    try {
        const QByteArray picture = co_await inBackground([strokes] { return pictureOfInk(strokes); });
        if (picture.isEmpty())
            co_return HandwritingCandidates{};
        co_return HandwritingCandidates{
            candidatesIn(co_await channels->call(channel, u"readHandwriting"_s, {{u"bytes"_s, picture}}))};
    } catch (const std::exception &) {
        co_return HandwritingFailed{};
    }
}

Task<HandwritingResult> BridgeHandwritingRecognizer::recognize(QList<InkStroke> strokes)
{
    if (strokes.isEmpty())
        return Task<HandwritingResult>::ready(HandwritingCandidates{});
    return readWith(m_channels, std::move(strokes));
}

constinit const Provider<bool> handwritingSupportedProvider{[](Ref) { return true; }};
constinit const Provider<std::shared_ptr<HandwritingRecognizer>> handwritingRecognizerProvider{
    [](Ref ref) -> std::shared_ptr<HandwritingRecognizer> {
        if (!ref.watch(handwritingSupportedProvider))
            return std::make_shared<UnsupportedHandwritingRecognizer>();
        return std::make_shared<BridgeHandwritingRecognizer>(ref.read(channelsProvider));
    }};
