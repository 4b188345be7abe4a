#pragma once
#include "app/data/chat/ai_usage_stats.h"

#include <qqmlintegration.h>

// How AI was used on this machine, for its statistics page.
class AiStats
{
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QStringList models READ models CONSTANT) // as AiUsageStats::byModel names them
    Q_PROPERTY(bool hasActivity READ hasActivity CONSTANT)
public:
    AiStats() = default;
    explicit AiStats(const AiUsageStats &stats) : m_stats(stats) {}

    QStringList models() const { return m_stats.byModel.keys(); }
    bool hasActivity() const { return m_stats.hasActivity(); }
    // The counters by their names, and the ten most used tools. Of everything, when there is no such model.
    Q_INVOKABLE QVariantMap figuresOf(const QString &model) const;
    bool operator==(const AiStats &) const = default;

private:
    AiUsageStats m_stats;
};
extern const Provider<AiStats> aiStatsProvider;
