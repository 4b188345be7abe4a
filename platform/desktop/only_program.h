#pragma once
#include <QLocalServer>

class QWindow;

// One running program for each folder: two would overwrite each other's files. Whoever starts a second one gets the
// window of the first.
class OnlyProgram
{
public:
    // Waits for a program that is just closing. Where no lock can be made, two may run.
    explicit OnlyProgram(const QString &folder);
    ~OnlyProgram();

    // Another one runs there, and has come to the front.
    bool isSecond() const { return m_second; }

    // The window that comes to the front when the program is started again.
    void show(QWindow &window);

private:
    class Lock;
    const std::unique_ptr<Lock> m_lock;
    QLocalServer m_server; // ends before the lock does, and can't take away its successor's
    bool m_second = false;
};
