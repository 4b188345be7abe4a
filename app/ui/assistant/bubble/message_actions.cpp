#include "app/ui/assistant/bubble/message_actions.h"

#include "app/data/chat/ai_feedback.h"
#include "app/data/chat/ai_preferences.h"
#include "app/data/chat/reply_readings.h"
#include "app/domain/chat/inline_readings.h"
#include "app/ui/core/content_report.h"
#include "l10n/texts.h"
#include "platform/desktop/mail.h"
#include "platform/state/provider_watcher.h"

#include <QClipboard>
#include <QGuiApplication>

QString copyTextOf(const ChatMessage &row, ProviderContainer &container)
{
    const QString text = textOf(row);
    const bool hasReadings = row.role == ChatRole::assistant && row.status == ChatMessageStatus::complete;
    if (!hasReadings || !container.read(aiPreferencesProvider).furigana)
        return text;
    return withoutRedundantReadings(text,
                                    container.read(chatReadingsProvider(text)).value.value_or(QList<ChatReading>()));
}

static AiReportRequestEngine reportedEngine(std::optional<ChatEngineKind> engine)
{
    if (!engine)
        return AiReportRequestEngine::Device;
    return *engine == ChatEngineKind::claude ? AiReportRequestEngine::Claude : AiReportRequestEngine::Openai;
}

Task<bool> showAiReportSheet(ProviderContainer &container, AssistantRow row)
{
    using Detail = AiReportRequestDetail;
    const auto reports = container.read(aiReportRepositoryProvider);
    const QString question = row.question();
    const AiReportRequest report{.engine = reportedEngine(row.message->engine),
                                 .messageId = row.id(),
                                 .question = question.isEmpty() ? std::nullopt : std::optional(question),
                                 .response = row.text()};
    return showContentReportSheet(
        container.read(overlaysProvider),
        {.title = textOf("assistant.reportResponse"),
         .description =
             row.hasEngine() ? textOf("assistant.reportDescriptionOpenAi") : textOf("assistant.reportDescription"),
         .reasons = {textOf("assistant.reportIncorrect"), textOf("assistant.reportReading"),
                     textOf("assistant.reportIrrelevant"), textOf("assistant.reportInappropriate"),
                     textOf("assistant.reportOther")},
         .keyPrefix = u"ai-report-sheet"_s,
         .send = [=](int reason, const QString &note) {
             static constexpr Detail details[] = {Detail::Incorrect, Detail::Reading, Detail::Irrelevant,
                                                  Detail::Inappropriate, Detail::Other};
             AiReportRequest complete = report;
             complete.detail = details[reason];
             complete.note = note;
             return reports->submit(complete);
         }});
}

static ChatRow messageIn(const QVariant &record) { return record.value<AssistantRow>().message; }

void MessageActions::copy(const QVariant &record) const
{
    ProviderContainer &container = *providerContainerOf(parent());
    QGuiApplication::clipboard()->setText(copyTextOf(*messageIn(record), container));
    container.read(overlaysProvider)->showTamiroNotice(textOf("assistant.messageCopied"));
}

void MessageActions::share(const QVariant &record) const
{
    ProviderContainer &container = *providerContainerOf(parent());
    const auto overlays = container.read(overlaysProvider);
    const QString text = copyTextOf(*messageIn(record), container);
    switch (startMail(text)) {
    case MailStart::withText:
        return;
    case MailStart::withoutText:
        QGuiApplication::clipboard()->setText(text);
        return overlays->showTamiroNotice(textOf("assistant.shareByPasting"));
    case MailStart::failed:
        overlays->showTamiroNotice(textOf("assistant.messageActionFailed"), TamiroNoticeVariant::Warning);
    }
}

static Task<> tellOfRating(std::shared_ptr<Overlays> overlays, Task<> saving, TextKey saved)
{
    if (co_await succeededOrTold(overlays, saving, "assistant.messageActionFailed"))
        overlays->showTamiroNotice(textOf(saved));
}

Reply MessageActions::rate(const QVariant &record, Rating rating) const
{
    ProviderContainer &container = *providerContainerOf(parent());
    std::optional<ResponseRating> wanted;
    if (rating != NoRating)
        wanted = rating == Helpful ? ResponseRating::helpful : ResponseRating::unhelpful;
    return tellOfRating(container.read(overlaysProvider),
                        container.notifier(aiFeedbackProvider).save(messageIn(record)->id, wanted),
                        wanted ? TextKey("assistant.feedbackSaved") : TextKey("assistant.feedbackRemoved"));
}

MessageActions::Rating MessageActions::ratingOf(const QVariant &record, const QVariant &ratings)
{
    const auto all = ratings.value<ResponseRatings>();
    const auto found = all.constFind(messageIn(record)->id);
    return found == all.cend() ? NoRating : *found == ResponseRating::helpful ? Helpful : Unhelpful;
}

Reply MessageActions::report(const QVariant &record) const
{
    return showAiReportSheet(*providerContainerOf(parent()), record.value<AssistantRow>());
}

static OverlayContent view(const char *type, const char *property, const QVariant &value)
{
    return {qmlType(u"Tamiro.Assistant"_s, QString::fromLatin1(type)), {{QString::fromLatin1(property), value}}};
}

Reply MessageActions::showPhoto(const QByteArray &bytes) const
{
    return providerContainerOf(parent())->read(overlaysProvider)->showDialog(view("PhotoViewer", "bytes", bytes));
}

Reply MessageActions::showEntry(const QVariant &evidence) const
{
    return providerContainerOf(parent())
        ->read(overlaysProvider)
        ->showTamiroBottomSheet(view("DictionaryEvidenceSheet", "evidence", evidence), true);
}
