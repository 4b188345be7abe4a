#pragma once
#include "api/dictionary.h"
#include "platform/state/provider.h"
#include "platform/state/reply.h"

// What a report on the dictionary is about: an entry, or one kanji.
struct DictionaryErrorSubject
{
    std::optional<QString> dictionaryEntryId = {};
    std::optional<QString> kanjiCharacter = {};
    QString initialNote = {};
};

// Asks the user what is wrong, offering `details` in their order, and reports it. True when a report was sent.
//
//     showDictionaryErrorSheet(ref.container(), {Detail::Meaning, Detail::Reading}, {.dictionaryEntryId = entry.id})
Task<bool> showDictionaryErrorSheet(ProviderContainer &container, QList<SubmitErrorReportRequestDetail> details,
                                    DictionaryErrorSubject subject);

// The same for QML:
//
//     const Detail = Api.SubmitErrorReportRequestDetail
//     DictionaryErrors.report([Detail.Meaning, Detail.KanjiReading], {kanjiCharacter: "食"})
class DictionaryErrors : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to any object")
    QML_ATTACHED(DictionaryErrors)
public:
    using QObject::QObject;
    static DictionaryErrors *qmlAttachedProperties(QObject *object) { return new DictionaryErrors(object); }

    // `subject` holds dictionaryEntryId or kanjiCharacter, and may hold an initialNote.
    Q_INVOKABLE Reply report(const QList<int> &details, const QVariantMap &subject) const;
};
