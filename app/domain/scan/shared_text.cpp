#include "app/domain/scan/shared_text.h"

#include "app/domain/scan/lookup_forms.h"

SharedText classifySharedText(const QString &text)
{
    const QString normalized = text.normalized(QString::NormalizationForm_KC).trimmed();
    const bool hasGap = std::any_of(normalized.begin(), normalized.end(), [](QChar c) {
        return c.isSpace() || QStringView(u"、。！？「」（）()!?,.").contains(c);
    });
    return {isLookupSafeTerm(normalized) && !hasGap ? SharedTextKind::word : SharedTextKind::sentence, normalized};
}

ShareDestination shareTextDestination(const QString &text, std::optional<ShareMode> mode)
{
    const SharedText shared = classifySharedText(text);
    if (mode == ShareMode::text || shared.kind == SharedTextKind::sentence)
        return {u"/words/scan-text"_s, shared.text};
    return {u"/words/create?q="_s + QString::fromLatin1(QUrl::toPercentEncoding(shared.text))};
}
