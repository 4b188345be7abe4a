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

Task<RecordReviewResponse> PendingReviewStore::enqueue(const Item &item)
{
    if (!isActive())
        return Task<RecordReviewResponse>::failed(inactive());
    if (const auto sending = m_sending.constFind(item.text); sending != m_sending.cend())
        return sending->answer.task();
    const Task<RecordReviewResponse> answer = m_sending[item.text].answer.task();
    begin(item).detach();
    return answer;
}

// Writes the item down, and sees to it that it is sent.
Task<> PendingReviewStore::begin(Item item)
{
    QStringList items = stored(keyOf(item));
    if (!items.contains(item.text)) {
        if (m_accepted.contains(item.text)) // it went along with a later one
            co_return answer(item.text, nullptr);
        const auto written = store(keyOf(item), items << item.text);
        co_await ended(written);
        if (written.failure())
            co_return answer(item.text, written.failure());
    }
    m_sending[item.text].isStored = true;
    m_tried -= {item.text, item.reviewId};
    co_await drain();
}

Task<> PendingReviewStore::drain() { return m_delivery ? m_delivery->task() : deliver(); }

Task<> PendingReviewStore::deliver()
{
    m_delivery.emplace();
    m_tried.clear();
    std::exception_ptr failure = inactive();
    while (const auto item = nextItem()) {
        m_tried << item->text;
        const std::exception_ptr outcome = co_await attempt(*item);
        if (outcome) {
            failure = outcome;
            m_tried << item->reviewId; // its later corrections build on this one
            if (isRoadClosed(outcome))
                break;
        }
        answer(item->text, outcome);
    }
    std::exchange(m_delivery, {})->complete();
    // Only now: whoever hears of the failure may try again at once.
    QList<Sending> unanswered;
    m_sending.removeIf([&](const auto &sending) { return sending->isStored && (unanswered << *sending, true); });
    for (const Sending &sending : unanswered)
        sending.answer.fail(failure);
}

std::optional<PendingReviewStore::Item> PendingReviewStore::nextItem() const
{
    // Only what the backend has can be corrected, and by then it has all earlier ratings too: so a correction
    // that waits is older than the reviews that do.
    if (const auto correction = nextCorrection())
        return correction;
    for (const QString &text : stored(m_reviewsKey)) {
        const auto sending = m_sending.constFind(text);
        const bool isAwaited = sending != m_sending.cend();
        if (m_tried.contains(text) || (isAwaited && !sending->isStored))
            continue;
        const auto item = Item::fromReview(text);
        if (item && (isAwaited || item->review.studyDate)) // without a day, a late one would count for today
            return item;
    }
    return {};
}

std::optional<PendingReviewStore::Item> PendingReviewStore::nextCorrection() const
{
    const QStringList corrections = stored(m_correctionsKey);
    if (corrections.isEmpty())
        return {};
    QSet<QString> passedOver = m_tried;
    for (const RecordReviewRequest &review : load())
        passedOver << review.reviewId.value_or(QString());
    for (const QString &text : corrections) {
        const auto item = Item::fromCorrection(text);
        const auto sending = m_sending.constFind(text);
        const bool isStored = sending == m_sending.cend() || sending->isStored;
        if (item && isStored && !passedOver.contains(text) && !passedOver.contains(item->reviewId))
            return item;
    }
    return {};
}

Task<std::exception_ptr> PendingReviewStore::attempt(Item item)
{
    if (!m_accepted.contains(item.text)) {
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
        m_accepted.insert(item.text, reply.result());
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

// Tells whoever waits for this item. An answer that nobody waits for is kept: the rating may have failed
// before, and its owner will ask again.
void PendingReviewStore::answer(const QString &text, const std::exception_ptr &failure)
{
    const auto sending = m_sending.constFind(text);
    if (sending == m_sending.cend())
        return;
    const auto waiting = sending->answer;
    m_sending.erase(sending);
    if (failure)
        waiting.fail(failure);
    else
        waiting.complete(m_accepted.take(text));
}
