#pragma once
#include "api/idiom.h"
#include "platform/state/provider.h"

class IdiomBrowseControllerClient;
class TamiroApiClient;

// The catalogue of idioms.
class IdiomRepository
{
public:
    struct Query
    {
        int limit = 50;
        int offset = 0;
        std::optional<QString> query = {};
        std::optional<QString> type = {};
    };

    explicit IdiomRepository(const TamiroApiClient &api);
    Task<IdiomPageResponse> browse(Query query) const;

private:
    const std::shared_ptr<IdiomBrowseControllerClient> m_idioms;
};
extern const Provider<std::shared_ptr<IdiomRepository>> idiomRepositoryProvider;
