#include "runner/bridge/capture_worker.h"

#include "runner/bridge/pictures.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int largestKeptPicture = 2048;

bool isPlain(JobKind kind) { return kind == JobKind::Read || kind == JobKind::ReadProfilePicture; }

Outcome failedOutcome(const ScreenFailure &failure, const CaptureJob &job)
{
    if (job.state->timedOut)
        return errorOutcome(u"ocr_timeout"_s);
    if (job.state->stopped || failure.kind == ScreenFailure::Cancelled)
        return cancelledOutcome();
    if (failure.kind == ScreenFailure::Invalid)
        return errorOutcome(u"invalid_image"_s);
    if (failure.kind == ScreenFailure::Gone)
        return errorOutcome(job.profile ? u"profile_target_missing"_s : u"region_display_changed"_s);
    if (job.profile)
        return errorOutcome(u"profile_capture_unavailable"_s);
    if (failure.kind == ScreenFailure::TimedOut)
        return errorOutcome(u"ocr_timeout"_s);
    return errorOutcome(job.area ? u"capture_failed"_s : u"recognition_failed"_s);
}

// What lives on the worker's thread from job to job.
class JobRunner
{
public:
    explicit JobRunner(const BridgeSystem &system) : m_system(system) {}

    Outcome run(const CaptureJob &job)
    {
        Outcome outcome = guarded(job);
        outcome.source = job.area ? u"screen"_s : u"image"_s;
        if (job.keepWindow && outcome.status != u"ok")
            forgetWindow();
        return outcome;
    }
    void forgetWindow() { m_window = {}; }

private:
    Outcome guarded(const CaptureJob &job)
    {
        try {
            if (job.state->stopped)
                return cancelledOutcome();
            return job.profile ? captureProfile(job) : captureOrRead(job);
        } catch (const ScreenFailure &failure) {
            return failedOutcome(failure, job);
        } catch (const std::exception &failure) {
            qWarning("[bridge] %s", failure.what());
            return errorOutcome(job.profile ? u"profile_capture_unavailable"_s : u"recognition_failed"_s);
        }
    }

    ScreenAccess &screen() const
    {
        if (!m_system.screen)
            throw ScreenFailure(ScreenFailure::Failed);
        return *m_system.screen;
    }

    Outcome captureProfile(const CaptureJob &job)
    {
        KeptWindow ownWindow;
        KeptWindow &window = job.keepWindow ? m_window : ownWindow;
        return {.status = u"ok"_s,
                .code = u"captured"_s,
                .regions = captureRegions(*job.profile, screen(), window, job.state->stopped)};
    }

    Outcome captureOrRead(const CaptureJob &job)
    {
        const bool reads = job.kind != JobKind::TakePicture;
        if (reads && !m_recogniser && m_system.loadRecogniser)
            m_recogniser = m_system.loadRecogniser();
        if (reads && !m_recogniser)
            return errorOutcome(u"japanese_unavailable"_s);
        const QImage picture =
            job.area ? captureScreen(*job.area, screen(), job.state->stopped)
                     : decodedPicture(job.picture, m_recogniser->largestSide(), job.kind == JobKind::TextScan);
        Outcome outcome = reads ? recognised(picture, job) : Outcome{.status = u"ok"_s, .code = u"captured"_s};
        if ((job.kind == JobKind::Read || !reads) && outcome.status != u"error")
            outcome.picture = asPng(picture, largestKeptPicture);
        return outcome;
    }

    Outcome recognised(const QImage &picture, const CaptureJob &job)
    {
        if (std::max(picture.width(), picture.height()) > m_recogniser->largestSide())
            throw ScreenFailure(ScreenFailure::Invalid);
        return outcomeOf(m_recogniser->recognise(picture, job.state->stopped), isPlain(job.kind));
    }

    const BridgeSystem &m_system;
    std::unique_ptr<TextRecogniser> m_recogniser;
    KeptWindow m_window;
};

} // namespace

CaptureWorker::CaptureWorker(BridgeSystem system, std::function<void()> ended)
    : m_system(std::move(system)), m_ended(std::move(ended))
{}

CaptureWorker::~CaptureWorker() { end(); }

void CaptureWorker::begin(CaptureJob job)
{
    {
        const std::lock_guard lock(m_mutex);
        m_job = std::move(job);
    }
    m_wake.notify_one();
    if (m_thread.joinable())
        return;
    try {
        m_thread = std::thread(&CaptureWorker::run, this);
    } catch (const std::system_error &) {
        m_job.reset(); // the system has no thread left; the next job tries again
        finish(errorOutcome(u"recognition_failed"_s));
    }
}

std::optional<Outcome> CaptureWorker::takeOutcome()
{
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_outcome, std::nullopt);
}

void CaptureWorker::forgetWindow()
{
    {
        const std::lock_guard lock(m_mutex);
        m_forgetWindow = true;
    }
    m_wake.notify_one();
}

void CaptureWorker::end()
{
    {
        const std::lock_guard lock(m_mutex);
        m_end = true;
    }
    m_wake.notify_one();
    if (m_thread.joinable())
        m_thread.join();
}

void CaptureWorker::finish(Outcome outcome)
{
    {
        const std::lock_guard lock(m_mutex);
        m_outcome = std::move(outcome);
    }
    m_ended();
}

bool CaptureWorker::waitForWork(std::optional<CaptureJob> &job, bool &forgetWindow)
{
    std::unique_lock lock(m_mutex);
    m_wake.wait(lock, [this] { return m_end || m_forgetWindow || m_job; });
    job = std::exchange(m_job, std::nullopt);
    forgetWindow = std::exchange(m_forgetWindow, false);
    return !m_end;
}

void CaptureWorker::run()
{
    JobRunner runner(m_system);
    std::optional<CaptureJob> job;
    bool forgetWindow = false;
    while (waitForWork(job, forgetWindow)) {
        if (forgetWindow)
            runner.forgetWindow();
        if (job)
            finish(runner.run(*job));
    }
}
