#pragma once
#include "api/dictionary.h"
#include "app/data/repositories/current_language.h"

class DictionaryControllerClient;
class DictionaryErrorReportControllerClient;
class DictionaryWordRequestControllerClient;
class TamiroApiClient;

// The backend's dictionary. Each operation is one request.
class DictionaryRepository
{
public:
    struct Lookup
    {
        bool expand = false;                // widens the search
        std::optional<QString> locale = {}; // that of the interface when there is none
    };

    DictionaryRepository(const TamiroApiClient &api, CurrentLanguage language);

    Task<DictionaryLookupResponse> lookup(const QString &text, Lookup how) const;
    Task<DictionaryLookupResponse> lookup(const QString &text) const { return lookup(text, Lookup()); }
    Task<DictionaryBatchResponse> batchLookup(QList<QString> terms, std::optional<QString> locale = {}) const;
    Task<SegmentResponse> segment(QList<QString> lines) const;
    // A report on a kanji when one is given, else on the entry.
    Task<> reportError(SubmitErrorReportRequestDetail detail, std::optional<QString> entryId,
                       std::optional<QString> kanji, std::optional<QString> note) const;
    Task<> requestMissingWord(const QString &term) const;

private:
    const std::shared_ptr<DictionaryControllerClient> m_dictionary;
    const std::shared_ptr<DictionaryWordRequestControllerClient> m_wordRequests;
    const std::shared_ptr<DictionaryErrorReportControllerClient> m_errorReports;
    const CurrentLanguage m_language;
};
extern const Provider<std::shared_ptr<DictionaryRepository>> dictionaryRepositoryProvider;
