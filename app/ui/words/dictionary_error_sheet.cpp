#include "app/ui/words/dictionary_error_sheet.h"
#include "app/data/repositories/dictionary_repository.h"
#include "app/ui/core/content_report.h"
#include "app/ui/core/dictionary_error_label.h"
#include "l10n/texts.h"
#include "platform/state/provider_watcher.h"

Task<bool> showDictionaryErrorSheet(ProviderContainer &container, QList<SubmitErrorReportRequestDetail> details,
                                    DictionaryErrorSubject subject)
{
    QStringList reasons;
    for (const auto detail : details)
        reasons += textOf(dictionaryErrorDetailLabel(detail));
    const auto dictionary = container.read(dictionaryRepositoryProvider);
    return showContentReportSheet(container.read(overlaysProvider),
                                  {.title = textOf("dataError.title"),
                                   .description = textOf("dataError.description"),
                                   .reasons = reasons,
                                   .keyPrefix = u"data-error-sheet"_s,
                                   .send =
                                       [=](int reason, const QString &note) {
                                           return dictionary->reportError(details.at(reason), subject.dictionaryEntryId,
                                                                          subject.kanjiCharacter, note);
                                       },
                                   .initialNote = subject.initialNote});
}

Reply DictionaryErrors::report(const QList<int> &details, const QVariantMap &subject) const
{
    const auto textAt = [&](const QString &key) {
        const QString text = subject.value(key).toString();
        return text.isEmpty() ? std::nullopt : std::optional(text);
    };
    QList<SubmitErrorReportRequestDetail> choices;
    for (const int detail : details)
        choices += SubmitErrorReportRequestDetail(detail);
    return showDictionaryErrorSheet(*providerContainerOf(parent()), choices,
                                    {.dictionaryEntryId = textAt(u"dictionaryEntryId"_s),
                                     .kanjiCharacter = textAt(u"kanjiCharacter"_s),
                                     .initialNote = subject.value(u"initialNote"_s).toString()});
}
