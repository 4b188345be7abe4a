#include "app/data/repositories/idiom_repository.h"
#include "api/idiom_client.h"
#include "app/data/api/tamiro_api.h"

constinit const Provider<std::shared_ptr<IdiomRepository>> idiomRepositoryProvider{
    [](Ref ref) { return std::make_shared<IdiomRepository>(*ref.watch(tamiroApiProvider)); }};

IdiomRepository::IdiomRepository(const TamiroApiClient &api) : m_idioms(api.idiomBrowseController()) {}

Task<IdiomPageResponse> IdiomRepository::browse(Query query) const
{
    return m_idioms->browseIdioms(
        {.limit = query.limit, .offset = query.offset, .type = std::move(query.type), .query = std::move(query.query)});
}
