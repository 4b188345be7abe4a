#pragma once
#include "api/kanji.h"
#include "platform/state/provider.h"

class KanjiControllerClient;
class TamiroApiClient;

class KanjiRepository
{
public:
    explicit KanjiRepository(const TamiroApiClient &api);
    Task<KanjiResponse> lookup(const QString &character, const QString &locale) const;

private:
    const std::shared_ptr<KanjiControllerClient> m_kanji;
};
extern const Provider<std::shared_ptr<KanjiRepository>> kanjiRepositoryProvider;
