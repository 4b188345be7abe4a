#pragma once
#include "api/grammar.h"
#include "platform/state/provider.h"

class GrammarControllerClient;
class TamiroApiClient;

// The catalogue of grammar points.
class GrammarRepository
{
public:
    explicit GrammarRepository(const TamiroApiClient &api);
    Task<GrammarLevelsResponse> levels() const;
    Task<GrammarPageResponse> browse(int level, int offset = 0, std::optional<QString> query = {}) const;
    Task<GrammarPointResponse> get(const QString &id) const;

private:
    const std::shared_ptr<GrammarControllerClient> m_grammar;
};
extern const Provider<std::shared_ptr<GrammarRepository>> grammarRepositoryProvider;
