#include "app/domain/chat/reply_sources.h"
#include "app/domain/chat/json_member.h"
#include "app/domain/chat/plain_text.h"
#include "app/domain/chat/prompt_text.h"

#include <QRegularExpression>

#include <limits>

namespace {

constexpr int maxSources = 12;
constexpr int maxExamples = 2;

// A public page: an address of digits or a name without a dot lies in somebody's own network.
std::optional<QUrl> publicPage(const QString &text)
{
    static const QRegularExpression host(u"\\A(?:[a-z0-9](?:[a-z0-9-]*[a-z0-9])?\\.)+[a-z][a-z0-9-]*\\z"_s);
    QUrl url(text);
    if (text.size() > 2048 || !url.isValid() || url.scheme() != "https"_L1 || !url.userInfo().isEmpty() ||
        url.port(443) != 443 || !host.match(url.host(QUrl::FullyEncoded)).hasMatch())
        return {};
    url.setPort(-1);
    return url;
}

std::optional<WebSource> webSource(const Json &item)
{
    const std::optional<QUrl> url = publicPage(textMember(item, "url").value_or(QString()));
    if (!url)
        return {};
    const QString title = withoutControlCharacters(textMember(item, "title").value_or(QString())).trimmed();
    WebSource source{*url, title.isEmpty() ? url->host(QUrl::FullyEncoded) : firstCodePoints(title, 160)};
    const auto end = wholeNumberMember(item, "end");
    if (end && *end >= 0 && *end <= std::numeric_limits<int>::max())
        source.end = int(*end);
    return source;
}

} // namespace

QString DictionaryEvidence::label() const
{
    return reading.isEmpty() || reading == term ? term : u"%1（%2）"_s.arg(term, reading);
}

DictionaryEvidence DictionaryEvidence::merge(const DictionaryEvidence &other) const
{
    DictionaryEvidence merged = fromSavedWord && !other.fromSavedWord ? *this : other;
    merged.dictionaryEntryId = dictionaryEntryId;
    merged.meaning = other.meaning ? other.meaning : meaning;
    merged.examples.clear();
    for (const WordExampleResponse &example : examples + other.examples) {
        const auto same = std::ranges::find(merged.examples, example.id, &WordExampleResponse::id);
        if (same != merged.examples.end())
            *same = example;
        else
            merged.examples.append(example);
    }
    merged.examples.resize(std::min<qsizetype>(merged.examples.size(), maxExamples));
    return merged;
}

QList<WebSource> WebSource::parse(const Json &items)
{
    QList<WebSource> sources;
    if (!items.is_array())
        return sources;
    for (const Json &item : items) {
        const std::optional<WebSource> source = webSource(item);
        if (source && std::ranges::find(sources, source->url, &WebSource::url) == sources.end())
            sources.append(*source);
        if (sources.size() == maxSources)
            break;
    }
    return sources;
}

WebSource WebSource::shifted(int by) const { return {url, title, end ? std::optional(*end + by) : std::nullopt}; }

Json WebSource::toJson() const
{
    Json json{{"url", url.toString(QUrl::FullyEncoded).toStdString()}, {"title", title.toStdString()}};
    if (end)
        json["end"] = *end;
    return json;
}

std::optional<QString> publicWebSearchQuery(const Json &value)
{
    if (!value.is_string())
        return {};
    std::optional<QString> query = searchQuery(QString::fromStdString(value.get<std::string>()), 160);
    if (!query || query->contains(u'@') || query->contains("://"_L1))
        return {};
    return query;
}
