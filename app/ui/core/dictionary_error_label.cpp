#include "app/ui/core/dictionary_error_label.h"

TextKey dictionaryErrorDetailLabel(SubmitErrorReportRequestDetail detail)
{
    switch (detail) {
    case SubmitErrorReportRequestDetail::Meaning:
        return "dataError.detailMeaning";
    case SubmitErrorReportRequestDetail::Example:
        return "dataError.detailExample";
    case SubmitErrorReportRequestDetail::KanjiReading:
        return "dataError.detailKanjiReading";
    case SubmitErrorReportRequestDetail::Reading:
    case SubmitErrorReportRequestDetail::Unknown:
        break;
    }
    return "dataError.detailReading";
}
