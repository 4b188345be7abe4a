#include "app/data/repositories/dictionary_repository.h"
#include "api/dictionary_client.h"
#include "app/data/api/tamiro_api.h"

constinit const Provider<std::shared_ptr<DictionaryRepository>> dictionaryRepositoryProvider{[](Ref ref) {
    return std::make_shared<DictionaryRepository>(*ref.watch(tamiroApiProvider), currentLanguage(ref));
}};

DictionaryRepository::DictionaryRepository(const TamiroApiClient &api, CurrentLanguage language)
    : m_dictionary(api.dictionaryController()), m_wordRequests(api.dictionaryWordRequestController()),
      m_errorReports(api.dictionaryErrorReportController()), m_language(std::move(language))
{}

Task<DictionaryLookupResponse> DictionaryRepository::lookup(const QString &text, Lookup how) const
{
    return m_dictionary->lookup1({.q = text, .locale = how.locale ? how.locale : m_language(), .expand = how.expand});
}

Task<DictionaryBatchResponse> DictionaryRepository::batchLookup(QList<QString> terms,
                                                                std::optional<QString> locale) const
{
    return m_dictionary->batch({.locale = std::move(locale), .terms = std::move(terms)});
}

Task<SegmentResponse> DictionaryRepository::segment(QList<QString> lines) const
{
    return m_dictionary->segment({.lines = std::move(lines)});
}

Task<> DictionaryRepository::reportError(SubmitErrorReportRequestDetail detail, std::optional<QString> entryId,
                                         std::optional<QString> kanji, std::optional<QString> note) const
{
    using Subject = SubmitErrorReportRequestSubjectKind;
    const Subject subject = kanji ? Subject::Kanji : Subject::DictionaryEntry;
    return m_errorReports->reportDictionaryError({.detail = detail,
                                                  .dictionaryEntryId = std::move(entryId),
                                                  .kanjiCharacter = std::move(kanji),
                                                  .note = std::move(note),
                                                  .subjectKind = subject});
}

Task<> DictionaryRepository::requestMissingWord(const QString &term) const
{
    return m_wordRequests->requestMissingWord({.term = term});
}
