#include "app/ui/feedback/feedback_texts.h"

#include "app/ui/core/dictionary_error_label.h"

template <typename E>
static QList<int> choicesOf()
{
    QList<int> choices;
    for (const E value : definedValues<E>())
        choices << int(value);
    return choices;
}

QList<int> FeedbackTexts::categories() { return choicesOf<FeedbackRequestCategory>(); }
QList<int> FeedbackTexts::kinds() { return choicesOf<AuthoredFeedbackKind>(); }

TextKey FeedbackTexts::categoryLabel(int category)
{
    switch (FeedbackRequestCategory(category)) {
    case FeedbackRequestCategory::WordsWordbooks:
        return "feedback.catWordsWordbooks";
    case FeedbackRequestCategory::Quiz:
        return "feedback.catQuiz";
    case FeedbackRequestCategory::Assistant:
        return "feedback.catAssistant";
    case FeedbackRequestCategory::Dictionary:
        return "feedback.catDictionary";
    case FeedbackRequestCategory::TtsWriting:
        return "feedback.catTtsWriting";
    case FeedbackRequestCategory::Other:
    case FeedbackRequestCategory::Unknown:
        break;
    }
    return "feedback.catOther";
}

TextKey FeedbackTexts::kindLabel(int kind)
{
    switch (AuthoredFeedbackKind(kind)) {
    case AuthoredFeedbackKind::Dictionary:
        return "feedbackHistory.dictionary";
    case AuthoredFeedbackKind::Wordbook:
        return "feedbackHistory.wordbook";
    case AuthoredFeedbackKind::AiResponse:
        return "feedbackHistory.aiResponse";
    case AuthoredFeedbackKind::AppFeedback:
        return "feedbackHistory.appFeedback";
    case AuthoredFeedbackKind::WordRequest:
        return "feedbackHistory.wordRequest";
    case AuthoredFeedbackKind::Survey:
        return "feedbackHistory.survey";
    case AuthoredFeedbackKind::Unknown:
        break;
    }
    return "feedbackHistory.other";
}

QString FeedbackTexts::kindName(int kind)
{
    QString name = QLatin1String(QMetaEnum::fromType<AuthoredFeedbackKind>().valueToKey(kind));
    name[0] = name[0].toLower();
    return name;
}

TextKey FeedbackTexts::statusLabel(int status)
{
    switch (AuthoredFeedbackStatus(status)) {
    case AuthoredFeedbackStatus::Pending:
        return "feedbackHistory.pending";
    case AuthoredFeedbackStatus::Complete:
        return "feedbackHistory.complete";
    case AuthoredFeedbackStatus::Rejected:
        return "feedbackHistory.rejected";
    case AuthoredFeedbackStatus::Unknown:
        break;
    }
    return "feedbackHistory.unavailable";
}

static TextKey aiReportDetail(const QString &code)
{
    switch (enumFromWire<AiReportRequestDetail>(code)) {
    case AiReportRequestDetail::Incorrect:
        return "assistant.reportIncorrect";
    case AiReportRequestDetail::Reading:
        return "assistant.reportReading";
    case AiReportRequestDetail::Irrelevant:
        return "assistant.reportIrrelevant";
    case AiReportRequestDetail::Inappropriate:
        return "assistant.reportInappropriate";
    case AiReportRequestDetail::Other:
        return "assistant.reportOther";
    case AiReportRequestDetail::Unknown:
        break;
    }
    return {};
}

TextKey FeedbackTexts::detailLabel(const QVariant &record)
{
    const auto item = record.value<AuthoredFeedbackHistoryItem>();
    if (!item.detail)
        return {};
    switch (item.kind) {
    case AuthoredFeedbackKind::Dictionary:
        return dictionaryErrorDetailLabel(enumFromWire<SubmitErrorReportRequestDetail>(*item.detail));
    case AuthoredFeedbackKind::AiResponse:
        return aiReportDetail(*item.detail);
    case AuthoredFeedbackKind::AppFeedback: {
        const auto category = enumFromWire<FeedbackRequestCategory>(*item.detail);
        return category == FeedbackRequestCategory::Unknown ? TextKey() : categoryLabel(int(category));
    }
    case AuthoredFeedbackKind::Survey:
        return "feedbackHistory.surveyMilestone";
    default:
        return {};
    }
}
