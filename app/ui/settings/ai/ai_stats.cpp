#include "app/ui/settings/ai/ai_stats.h"

static QVariantList topTools(const AiUsageCounters &usage)
{
    QVariantList tools;
    for (const auto &[name, calls] : usage.topTools().mid(0, 10))
        tools << QVariantMap{{u"name"_s, name}, {u"calls"_s, calls}, {u"failures"_s, usage.toolFailures.value(name)}};
    return tools;
}

QVariantMap AiStats::figuresOf(const QString &model) const
{
    const AiUsageCounters usage = m_stats.byModel.value(model, m_stats);
    const auto tokens = [](qint64 sum, qint64 reports) {
        return QVariantMap{{u"sum"_s, sum}, {u"reports"_s, reports}};
    };
    return {{u"messagesSent"_s, usage.messagesSent},
            {u"requestCount"_s, usage.requestCount},
            {u"inferenceCount"_s, usage.inferenceCount},
            {u"avgInferenceMs"_s, usage.avgInferenceMs()},
            {u"outputTokens"_s, tokens(usage.outputTokens, usage.outputTokenReports)},
            {u"inputTokens"_s, tokens(usage.inputTokens, usage.inputTokenReports)},
            {u"cachedInputTokens"_s, tokens(usage.cachedInputTokens, usage.cachedInputTokenReports)},
            {u"cacheWriteInputTokens"_s, tokens(usage.cacheWriteInputTokens, usage.cacheWriteInputTokenReports)},
            {u"reasoningOutputTokens"_s, tokens(usage.reasoningOutputTokens, usage.reasoningOutputTokenReports)},
            {u"errorCount"_s, usage.errorCount},
            {u"cancelledCount"_s, usage.cancelledCount},
            {u"topTools"_s, topTools(usage)}};
}

constinit const Provider<AiStats> aiStatsProvider{[](Ref ref) { return AiStats(ref.watch(aiUsageStatsProvider)); }};
