#include "app/ui/assistant/markdown/reply_content.h"

#include "app/ui/assistant/markdown/written_block.h"

#include <QJSValue>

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

// A list that has come through an expression in QML is one of variants.
template <typename T>
static QList<T> listOf(const QVariant &value)
{
    if (value.metaType() == QMetaType::fromType<QList<T>>())
        return value.value<QList<T>>();
    QList<T> list;
    const QVariant taken =
        value.metaType() == QMetaType::fromType<QJSValue>() ? value.value<QJSValue>().toVariant() : value;
    for (const QVariant &item : taken.toList())
        list << item.value<T>();
    return list;
}

ReplyContent::ReplyContent(QQuickItem *parent) : QQuickItem(parent)
{
    connect(this, &ReplyContent::inputChanged, this, &QQuickItem::polish);
    connect(this, &ReplyContent::furiganaChanged, this, &QQuickItem::polish);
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
        addReadings(blocks, m_text, listOf<ChatReading>(m_readings));
    addCitations(blocks, m_text, listOf<WebSource>(m_sources));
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
    const auto sources = listOf<WebSource>(m_sources);
    if (index < 0 || index >= sources.size())
        return {};
    const WebSource &source = sources[index];
    return {{u"title"_s, source.title}, {u"host"_s, source.url.host()}, {u"address"_s, source.url}};
}

qreal ReplyContent::heightOf(const QVariant &blocks, qreal width) const
{
    const auto records = blocks.value<Records>();
    const int em = m_style.pixelSize();
    qreal sum = 0;
    for (int i = 0; i < records.count(); ++i) {
        const auto block = records.at(i).value<ShownBlock>();
        const qreal height =
            block.isRule() ? 2 * em
                           : heightAhead(block, {m_style, m_citationStyle, std::max(0.0, width - block.indentAt(em))});
        if (height < 0)
            return -1;
        sum += height + (block.isRule() ? 0 : block.gapAt(em));
    }
    return sum;
}
