#include "app/data/repositories/grammar_repository.h"
#include "api/grammar_client.h"
#include "app/data/api/tamiro_api.h"

constinit const Provider<std::shared_ptr<GrammarRepository>> grammarRepositoryProvider{
    [](Ref ref) { return std::make_shared<GrammarRepository>(*ref.watch(tamiroApiProvider)); }};

static constexpr int pageSize = 50;

GrammarRepository::GrammarRepository(const TamiroApiClient &api) : m_grammar(api.grammarController()) {}

Task<GrammarLevelsResponse> GrammarRepository::levels() const { return m_grammar->listGrammarLevels(); }

Task<GrammarPageResponse> GrammarRepository::browse(int level, int offset, std::optional<QString> query) const
{
    return m_grammar->browseGrammarPoints(
        {.limit = pageSize, .offset = offset, .level = level, .query = std::move(query)});
}

Task<GrammarPointResponse> GrammarRepository::get(const QString &id) const { return m_grammar->getGrammarPoint(id); }
