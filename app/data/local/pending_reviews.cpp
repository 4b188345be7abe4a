#include "app/data/local/pending_reviews.h"

#include "app/data/auth/auth_controller.h"
#include "app/data/local/stores.h"
#include "app/data/repositories/quiz_repository.h"
#include "platform/async/ended.h"
#include "platform/http/http_client.h"

constinit const Provider<std::shared_ptr<PendingReviewStore>> pendingReviewStoreProvider{[](Ref ref) {
    const QString userId = ref.watch(currentUserIdProvider);
    const auto isSignedIn = [userId, container = QPointer(&ref.container())] {
        return container && container->read(currentUserIdProvider) == userId &&
               !container->notifier(authControllerProvider).isSigningOut();
    };
    const auto store = std::make_shared<PendingReviewStore>(userId, ref.watch(preferenceStoreProvider),
                                                            ref.watch(quizRepositoryProvider), isSignedIn);
    ref.onDispose([store] { store->retire(); });
    ref.listen(studyRecordProvider, [store](const StudyRecord &before, const StudyRecord &now) {
        if (now.resets > before.resets)
            store->clear().detach();
    });
    return store;
}};

// A review, or the correction of one.
struct PendingReviewStore::Item
{
    QString text; // as it is stored
    RecordReviewRequest review;
    QString reviewId;                       // may be missing in a review
    std::optional<qint64> expectedRevision; // of a correction

    static Item of(const RecordReviewRequest &review)
    {
        return {QString::fromUtf8(jsonText(toJson(review))), review, review.reviewId.value_or(QString()), {}};
    }
    static Item of(const CorrectReviewRequest &correction, const QString &reviewId)
    {
        const Json json{{"reviewId", reviewId.toStdString()}, {"request", toJson(correction)}};
        return {QString::fromUtf8(jsonText(json)), correction.review, reviewId, correction.expectedRevision};
    }

    // Nothing when the text cannot be read.
    static std::optional<Item> fromReview(const QString &text)
    {
        return reading(text, [](const Json &json) { return of(RecordReviewRequest::fromJson(json)); });
    }
    static std::optional<Item> fromCorrection(const QString &text)
    {
        return reading(text, [](const Json &json) {
            QString reviewId;
            CorrectReviewRequest correction;
            JsonReader reader(json, "a pending correction");
            reader.required("reviewId", reviewId);
            reader.required("request", correction);
            return of(correction, reviewId);
        });
    }

private:
    template <typename Read>
    static std::optional<Item> reading(const QString &text, Read read)
    {
        try {
            Item item = read(parseJson(text.toUtf8()));
            item.text = text;
            return item;
        } catch (const JsonError &) {
            return {};
        }
    }
};

// What `judge` says of a failed request; nothing for any other failure.
template <typename Judge>
static std::optional<bool> judged(const std::exception_ptr &failure, Judge judge)
{
    try {
        std::rethrow_exception(failure);
    } catch (const HttpFailure &http) {
        return judge(http);
    } catch (...) {
        return {};
    }
}

bool isReplayableReviewFailure(const std::exception_ptr &failure)
{
    using Kind = HttpFailure::Kind;
    return judged(failure,
                  [](const HttpFailure &http) {
                      return http.kind == Kind::connectionError || http.kind == Kind::connectionTimeout ||
                             http.kind == Kind::sendTimeout;
                  })
        .value_or(false);
}

// The session has run out, the backend is busy: that passes.
static bool isPassingRefusal(int status) { return status == 401 || status == 408 || status == 429; }

bool isReplayableIdentifiedReviewFailure(const std::exception_ptr &failure)
{
    return judged(failure,
                  [](const HttpFailure &http) {
                      return http.status() < 400 || http.status() > 499 || isPassingRefusal(http.status());
                  })
        .value_or(true);
}

// Whether the other ratings would fare no better now.
static bool isRoadClosed(const std::exception_ptr &failure)
{
    return judged(failure,
                  [](const HttpFailure &http) {
                      return http.status() < 400 || isPassingRefusal(http.status()) ||
                             (http.status() >= 502 && http.status() <= 504);
                  })
        .value_or(false);
}

static QString reviewsKeyOf(const QString &userId) { return QStringLiteral("tamiro_pending_reviews_v2:") + userId; }
static QString correctionsKeyOf(const QString &userId) { return reviewsKeyOf(userId) + QStringLiteral(":corrections"); }

Task<> forgetPendingReviews(std::shared_ptr<PreferenceStore> preferences, QString userId)
{
    co_await preferences->remove(reviewsKeyOf(userId));
    co_await preferences->remove(correctionsKeyOf(userId));
}

static std::exception_ptr inactive()
{
    return std::make_exception_ptr(std::runtime_error("Review account is no longer active"));
}

PendingReviewStore::PendingReviewStore(QString userId, std::shared_ptr<PreferenceStore> preferences,
                                       std::shared_ptr<const QuizRepository> backend, std::function<bool()> isSignedIn)
    : m_userId(std::move(userId)), m_reviewsKey(reviewsKeyOf(m_userId)), m_correctionsKey(correctionsKeyOf(m_userId)),
      m_preferences(std::move(preferences)), m_backend(std::move(backend)), m_isSignedIn(std::move(isSignedIn))
{}

const QString &PendingReviewStore::keyOf(const Item &item) const
{
    return item.expectedRevision ? m_correctionsKey : m_reviewsKey;
}

QStringList PendingReviewStore::stored(const QString &key) const
{
    return isActive() ? m_preferences->read<QStringList>(key).value_or(QStringList()) : QStringList();
}

Task<> PendingReviewStore::store(QString key, QStringList items) const
{
    if (!isActive() || items == stored(key))
        co_return;
    const auto written = m_preferences->write(key, items);
    co_await ended(written);
    if (written.failure())
        throw std::runtime_error("Could not persist the review outbox");
}

QList<RecordReviewRequest> PendingReviewStore::load() const
{
    QList<RecordReviewRequest> reviews;
    for (const QString &text : stored(m_reviewsKey)) {
        if (const auto item = Item::fromReview(text))
            reviews << item->review;
    }
    return reviews;
}

Task<RecordReviewResponse> PendingReviewStore::sendReview(RecordReviewRequest review)
{
    return enqueue(Item::of(review));
}

Task<RecordReviewResponse> PendingReviewStore::sendCorrection(QString reviewId, CorrectReviewRequest correction)
{
    return enqueue(Item::of(correction, reviewId));
}

Task<> PendingReviewStore::clear()
{
    const auto reviews = store(m_reviewsKey, {}), corrections = store(m_correctionsKey, {});
    co_await ended(reviews, corrections);
    reviews.result();
    corrections.result();
}

Task<RecordReviewResponse> PendingReviewStore::enqueue(const Item &item)
{
    if (!isActive())
        return Task<RecordReviewResponse>::failed(inactive());
    Progress &progress = m_items[item.text];
    if (progress.asked)
        return progress.asked->task();
    const Task<RecordReviewResponse> answer = progress.asked.emplace().task();
    begin(item).detach();
    return answer;
}

// Writes the item down, and sees to it that it is sent.
Task<> PendingReviewStore::begin(Item item)
{
    QStringList items = stored(keyOf(item));
    if (!items.contains(item.text)) {
        if (m_items[item.text].state == Progress::Arrived) // it went along with a later one
            co_return answer(item.text, nullptr);
        m_items[item.text].state = Progress::BeingWritten;
        const auto written = store(keyOf(item), items << item.text);
        co_await ended(written);
        m_items[item.text].state = Progress::Waiting;
        if (written.failure())
            co_return answer(item.text, written.failure());
    }
    m_items[item.text].hadItsTurn = false;
    co_await drain();
}

Task<> PendingReviewStore::drain() { return m_delivery ? m_delivery->task() : deliver(); }

Task<> PendingReviewStore::deliver()
{
    beginDelivery();
    std::exception_ptr failure = inactive();
    while (const auto item = nextItem()) {
        const std::exception_ptr outcome = co_await attempt(*item);
        if (outcome) {
            failure = outcome;
            if (isRoadClosed(outcome))
                break;
        }
        answer(item->text, outcome);
    }
    endDelivery(failure);
}

void PendingReviewStore::beginDelivery()
{
    m_delivery.emplace();
    m_items.removeIf([](const auto &item) { return !item->asked && item->state != Progress::Arrived; });
    for (Progress &progress : m_items)
        progress.hadItsTurn = false;
}

void PendingReviewStore::endDelivery(const std::exception_ptr &failure)
{
    QList<Completer<RecordReviewResponse>> unanswered;
    for (Progress &progress : m_items) {
        if (progress.asked && progress.state != Progress::BeingWritten)
            unanswered << *std::exchange(progress.asked, {});
    }
    // Only now: whoever hears of the failure may try again at once.
    std::exchange(m_delivery, {})->complete();
    for (const auto &waiting : unanswered)
        waiting.fail(failure);
}

bool PendingReviewStore::isReady(const QString &text) const
{
    const Progress progress = m_items.value(text);
    return progress.state != Progress::BeingWritten && !progress.hadItsTurn;
}

std::optional<PendingReviewStore::Item> PendingReviewStore::nextItem() const
{
    // Only what the backend has can be corrected, and by then it has all earlier ratings too: so a correction
    // that waits is older than the reviews that do.
    if (const auto correction = nextCorrection())
        return correction;
    for (const QString &text : stored(m_reviewsKey)) {
        const auto item = isReady(text) ? Item::fromReview(text) : std::nullopt;
        // Without a day, a late one would count for today.
        if (item && (item->review.studyDate || m_items.value(text).asked))
            return item;
    }
    return {};
}

std::optional<PendingReviewStore::Item> PendingReviewStore::nextCorrection() const
{
    const QStringList corrections = stored(m_correctionsKey);
    if (corrections.isEmpty())
        return {};
    QSet<QString> passedOver; // corrections build on what was sent before of the same review
    for (const RecordReviewRequest &review : load())
        passedOver << review.reviewId.value_or(QString());
    for (const Progress &progress : m_items) {
        if (progress.hasFailed())
            passedOver << progress.reviewId;
    }
    for (const QString &text : corrections) {
        const auto item = isReady(text) ? Item::fromCorrection(text) : std::nullopt;
        if (item && !passedOver.contains(item->reviewId))
            return item;
    }
    return {};
}

Task<std::exception_ptr> PendingReviewStore::attempt(Item item)
{
    m_items[item.text].hadItsTurn = true;
    m_items[item.text].reviewId = item.reviewId;
    if (m_items[item.text].state != Progress::Arrived) {
        const auto reply = item.expectedRevision
                               ? m_backend->correctReview({*item.expectedRevision, item.review}, item.reviewId)
                               : m_backend->review(item.review);
        co_await ended(reply);
        if (const auto failure = reply.failure()) {
            const bool isReplayable = item.reviewId.isEmpty() ? isReplayableReviewFailure(failure)
                                                              : isReplayableIdentifiedReviewFailure(failure);
            if (!isReplayable)
                co_await ended(refuse(item));
            co_return failure;
        }
        m_items[item.text].state = Progress::Arrived;
        m_items[item.text].reply = reply.result();
    }
    QStringList items = stored(keyOf(item));
    items.removeAll(item.text);
    const auto removed = store(keyOf(item), items);
    co_await ended(removed);
    co_return removed.failure();
}

// Forgets what the backend will never take.
Task<> PendingReviewStore::refuse(Item item) const
{
    QStringList items = stored(keyOf(item));
    items.removeAll(item.text);
    if (item.expectedRevision) {
        items.removeIf([&](const QString &text) {
            const auto other = Item::fromCorrection(text);
            return !other || other->reviewId == item.reviewId;
        });
    }
    return store(keyOf(item), items);
}

// Tells whoever waits for this item. A reply that nobody waits for is kept: the rating may have failed before, and its
// owner will ask again.
void PendingReviewStore::answer(const QString &text, const std::exception_ptr &failure)
{
    Progress &progress = m_items[text];
    const auto asked = std::exchange(progress.asked, {});
    if (!asked)
        return;
    if (failure)
        return asked->fail(failure);
    const RecordReviewResponse reply = progress.reply;
    m_items.remove(text);
    asked->complete(reply);
}
