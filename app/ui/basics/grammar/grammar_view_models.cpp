#include "app/ui/basics/grammar/grammar_view_models.h"
#include "app/data/repositories/grammar_repository.h"
#include "app/domain/basics/grammar_locale.h"

constinit const FutureProvider<GrammarLevelsResponse> grammarLevelsProvider{
    [](Ref ref) { return ref.watch(grammarRepositoryProvider)->levels(); }, Life::Watched};

constinit const FutureProvider<GrammarPointResponse, QString> grammarPointProvider{
    [](Ref ref, const QString &id) { return ref.watch(grammarRepositoryProvider)->get(id); }, Life::Watched};

constinit const NotifierProvider<GrammarLevelViewModel, int> grammarLevelViewModelProvider{Life::Watched};

Task<GrammarLevelState> GrammarLevelViewModel::page(QString query, int offset)
{
    const GrammarPageResponse page =
        co_await ref.read(grammarRepositoryProvider)
            ->browse(m_level, offset, query.isEmpty() ? std::nullopt : std::optional(query));
    co_return GrammarLevelState{{.items = page.items, .totalCount = page.totalCount}};
}

void GrammarLevelViewModel::beginAnew() { loadAgain(grammarLevelViewModelProvider(m_level)); }

int Grammar::levelFrom(const QString &parameter) { return jlptLevelFromParam(parameter).value_or(5); }

int Grammar::countOf(const QVariant &levels, int level)
{
    const auto counts = levels.value<GrammarLevelsResponse>().levels;
    const auto found = std::ranges::find(counts, level, &GrammarLevelCountResponse::jlptLevel);
    return found == counts.end() ? 0 : found->count;
}

QString Grammar::title(const QString &title, const QString &titleKo, const QString &language)
{
    return grammarDisplayTitle(title, AppLocaleUtils::parse(language), titleKo);
}

QString Grammar::localized(const QString &english, const QString &korean, const QString &language)
{
    return grammarLocalized(english, korean, AppLocaleUtils::parse(language));
}

QString Grammar::reading(const QString &romaji) { return grammarHiraganaReading(romaji); }

QStringList Grammar::cells(const QList<VerbConjugationRow> &table)
{
    QStringList cells;
    for (const VerbConjugationRow &verb : table)
        cells << verb.dictionary << verb.masu << verb.te << verb.ta;
    return cells;
}
