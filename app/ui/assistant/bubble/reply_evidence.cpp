#include "app/ui/assistant/bubble/reply_evidence.h"

#include "app/data/repositories/word_repository.h"
#include "app/domain/chat/markdown/search_link.h"

#include <QRegularExpression>

static constexpr qsizetype mostPictures = 3;

static Task<Records> examplesOf(Ref ref, QString entryId)
{
    WordExampleListResponse found = co_await ref.read(wordRepositoryProvider)->examples(entryId);
    found.examples.removeIf([&](const WordExampleResponse &example) { return example.dictionaryEntryId != entryId; });
    co_return found.examples;
}

static Records inQml(const QList<CommonsImageFile> &files) { return Records(files, &CommonsImageFile::title); }

static Task<std::optional<Records>> search(Ref ref, QString query)
{
    const auto found = co_await searchCommonsImageFiles(ref.read(commonsImageHttpClientProvider)(), query);
    co_return found ? std::optional(inQml(*found)) : std::nullopt;
}

constinit const FutureProvider<Records, QString> entryExamplesProvider{
    [](Ref ref, const QString &entryId) { return examplesOf(ref, entryId); }, Life::Watched};
constinit const FutureProvider<std::optional<Records>, QString> commonsSearchProvider{
    [](Ref ref, const QString &query) { return search(ref, query); }, Life::Watched};
constinit const FutureProvider<std::optional<CommonsThumbnail>, QString> commonsPictureProvider{
    [](Ref ref, const QString &title) {
        return loadCommonsThumbnail(ref.read(commonsImageHttpClientProvider)(), {title});
    },
    Life::Watched};

static QList<QUrl> linksOf(const ChatMessage &row)
{
    static const QRegularExpression link(u"https://[^\\s<>()\"\\[\\]`]+"_s, QRegularExpression::CaseInsensitiveOption);
    QList<QUrl> links;
    for (const WebSource &source : row.webSources)
        links += source.url;
    const QString text = textOf(row);
    for (auto matches = link.globalMatch(text); matches.hasNext();)
        links += QUrl(matches.next().captured());
    return links;
}

Records ReplyPictures::linkedIn(const QVariant &record)
{
    QList<CommonsImageFile> files;
    for (const QUrl &link : linksOf(*record.value<AssistantRow>().message)) {
        const auto file = CommonsImageFile::fromUri(link);
        if (file && !files.contains(*file) && files.size() < mostPictures)
            files += *file;
    }
    return inQml(files);
}

QString ReplyPictures::suggestionIn(const QVariant &record)
{
    for (const QUrl &link : linksOf(*record.value<AssistantRow>().message)) {
        if (const auto query = commonsImageQueryFromUri(link))
            return *query;
    }
    return {};
}

QUrl ReplyPictures::searchPage(const QString &query) { return SearchLink{query, true}.address(); }
