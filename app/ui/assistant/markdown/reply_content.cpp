#include "app/ui/assistant/markdown/reply_content.h"

using namespace Qt::StringLiterals;

constinit const Provider<bool> furiganaProvider{
    [](Ref ref) { return ref.watch(aiPreferencesProvider, &AiPreferences::furigana); }};

static Task<QList<ChatReading>> readingsOnceAtRest(Ref ref, QString text)
{
    co_await sleepFor(150);
    if (!ref.mounted())
        co_return QList<ChatReading>();
    const QList<ChatReading> readings = co_await ref.watch(chatReadingsProvider(text), future);
    ref.keepAlive();
    co_return readings;
}
constinit const FutureProvider<QList<ChatReading>, QString> shownReadingsProvider{
    [](Ref ref, const QString &text) { return readingsOnceAtRest(ref, text); }, Life::Watched};

ReplyContent::ReplyContent(QQuickItem *parent) : QQuickItem(parent)
{
    connect(this, &ReplyContent::inputChanged, this, &QQuickItem::polish);
    connect(this, &ReplyContent::readingsChanged, this, &QQuickItem::polish);
}

void ReplyContent::componentComplete()
{
    QQuickItem::componentComplete();
    updatePolish();
}

void ReplyContent::updatePolish()
{
    if (!isComponentComplete())
        return;
    QList<ReplyBlock> blocks = parseReply(m_text, m_arriving ? ReplyState::Arriving : ReplyState::Whole);
    if (m_furigana)
        addReadings(blocks, m_text, m_readings.value<QList<ChatReading>>());
    addCitations(blocks, m_text, m_sources.value<QList<WebSource>>());
    const QList<ShownBlock> shown = shownBlocks(blocks, m_furigana);
    if (shown == m_blocks)
        return;
    m_blocks = shown;
    Q_EMIT blocksChanged();
}

void ReplyContent::setStyle(const QFont &style)
{
    m_style = style;
    Q_EMIT textStyleChanged();
}

void ReplyContent::setCitationStyle(const QFont &style)
{
    m_citationStyle = style;
    Q_EMIT textStyleChanged();
}

void ReplyContent::setColor(const QColor &color)
{
    m_color = color;
    Q_EMIT colorChanged();
}

QVariantMap ReplyContent::source(int index) const
{
    const auto sources = m_sources.value<QList<WebSource>>();
    if (index < 0 || index >= sources.size())
        return {};
    const WebSource &source = sources[index];
    return {{u"title"_s, source.title}, {u"host"_s, source.url.host()}, {u"address"_s, source.url}};
}
