#pragma once
#include <QLocalServer>

#include <chrono>

class QWindow;

// One running program for each folder: two would overwrite each other's files. Whoever starts a second one gets the
// window of the first. The folder is made, and is the user's alone.
class OnlyProgram
{
public:
    // Waits for a program that is just closing, at most for `patience`: an orderly end takes up to 10 s, which a
    // sign-out needs for its last words. Where no lock can be made, two may run.
    explicit OnlyProgram(const QString &folder, std::chrono::milliseconds patience = std::chrono::seconds(20));

    enum class Other { None, CameToFront, DoesNotAnswer };
    Other other() const { return m_other; }

    // The window that comes to the front when the program is started again.
    void show(QWindow &window);

private:
    QLocalServer m_server; // ends before the lock does, and can't take away its successor's
    Other m_other = Other::None;
};
