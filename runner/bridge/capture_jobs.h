#pragma once
#include "runner/bridge/capture_worker.h"

#include <QTimer>

// What is captured and recognised, in turn, as the interface thread sees it.
class CaptureJobs : public QObject
{
    Q_OBJECT
public:
    CaptureJobs(BridgeSystem system, QObject *parent);

    // Called once: with nothing when the job was stopped, or a newer one has taken its place.
    using Done = std::function<void(const std::optional<Outcome> &outcome)>;
    // Text scans and handwriting wait for their turn; nothing else may be begun while a job runs.
    void start(CaptureJob job, Done done);
    bool isBusy() const { return m_running.has_value(); }
    bool isBusyWithProfile() const;

    // Leaves text scans and handwriting alone: they have nothing to do with reading a game.
    void stopReading();
    void stopProfile();
    // Stops everything, answers it, and begins no job any more.
    void end();

Q_SIGNALS:
    void busyChanged();

protected:
    void customEvent(QEvent *) override { finishRunning(); }

private:
    struct Job
    {
        CaptureJob job;
        Done done;
        bool stopped = false;
    };
    void begin(Job job);
    void stopRunning();
    void finishRunning();
    void endTextScans();

    CaptureWorker m_worker;
    std::optional<Job> m_running;
    QList<Job> m_waiting;
    QTimer m_deadline{this};
    bool m_ended = false;
};
