#pragma once
#include <QString>

// An exclusive lock on a whole file, which is made for it and stays. It ends with this object, or with the process
// however that ends, and holds against others of this process, too.
class FileLock
{
public:
    explicit FileLock(const QString &path); // never waits for another holder
    ~FileLock();
    FileLock(const FileLock &) = delete;
    FileLock &operator=(const FileLock &) = delete;

    bool isHeld() const { return m_state == State::Held; }
    bool isHeldByAnother() const { return m_state == State::HeldByAnother; } // neither where no lock can be made

    // Until the process has ended, also when this object is gone.
    void keepForGood() { m_file = -1; }

private:
    enum class State { Held, HeldByAnother, Impossible };

    qintptr m_file = -1; // as the system names it
    State m_state = State::Impossible;
};
