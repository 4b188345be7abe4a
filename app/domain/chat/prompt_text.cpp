#include "app/domain/chat/prompt_text.h"

QString firstCodePoints(const QString &text, int max)
{
    qsizetype end = 0;
    for (int count = 0; count < max && end < text.size(); ++count)
        end += text[end].isHighSurrogate() && end + 1 < text.size() && text[end + 1].isLowSurrogate() ? 2 : 1;
    return text.left(end);
}

QString sanitizeForPrompt(const QString &text, int max)
{
    const QString clean = text.simplified().remove(u'<').remove(u'>');
    const QString kept = firstCodePoints(clean, max);
    return kept.size() == clean.size() ? clean : kept + u'…';
}

static void sanitizeMember(Json &value, int max)
{
    if (value.is_string()) {
        QString text;
        readJson(value, text);
        writeJson(value, sanitizeForPrompt(text, max));
    }
    for (auto member = value.begin(); value.is_structured() && member != value.end(); ++member) {
        const bool isNamed =
            value.is_object() && (member.key() == "term" || member.key() == "reading" || member.key() == "name");
        sanitizeMember(*member, isNamed ? longestName : longestText);
    }
}

void sanitizeForPrompt(Json &value) { sanitizeMember(value, longestText); }
