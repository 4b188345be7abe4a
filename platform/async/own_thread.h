#pragma once
#include "platform/async/task.h"

#include <QString>

// Runs `work` on a thread of its own: for what takes long and cannot be cut off, such as calls of a foreign library.
// The task ends when the thread has ended. Throws when no thread can be started. `work` must not throw.
Task<> onOwnThread(const QString &name, std::function<void()> work);

// For such a thread: has `call` called on the interface thread. It is dropped when the program has ended there.
void callOnInterface(std::function<void()> call);

// The last thing main() does: gives the threads above a moment to end, and leaves the program without those that
// still work, before the libraries that they are in are torn down. Gives back `code`.
int leaveProgram(int code);
